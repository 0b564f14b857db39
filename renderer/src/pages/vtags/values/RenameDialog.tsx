import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { Label } from '#page/components/Label.tsx';

interface RenameDialogProps {
  title: string;
  label: string;
  initial: string;
  saving: boolean;
  onClose: () => void;
  /** Gets the trimmed name, which is never empty. */
  onSubmit: (name: string) => void;
}

export function RenameDialog({ title, label, initial, saving, onClose, onSubmit }: RenameDialogProps) {
  const { t } = useTranslation('vt');
  const id = useId();
  const [text, setText] = useState(initial);
  const name = text.trim();
  return (
    <FormDialog
      title={title}
      submit={t('actions.rename')}
      saving={saving}
      disabled={!name}
      onClose={onClose}
      onSubmit={() => onSubmit(name)}
    >
      <div>
        <Label htmlFor={id} className="mb-1.5">
          {label}
        </Label>
        <Input id={id} value={text} onChange={event => setText(event.target.value)} />
      </div>
    </FormDialog>
  );
}
