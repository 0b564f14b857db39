import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { Label } from '#page/components/Label.tsx';
import { useDraft } from '#page/components/useDraft.ts';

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
  const { draft, change } = useDraft('name', { name: initial });
  const name = draft.name.trim();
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
        <Input id={id} value={draft.name} onChange={event => change({ name: event.target.value })} />
      </div>
    </FormDialog>
  );
}
