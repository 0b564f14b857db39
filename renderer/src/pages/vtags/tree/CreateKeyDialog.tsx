import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { VtService } from '#page/api/VtService.ts';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { Label } from '#page/components/Label.tsx';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import { TagsInput } from './TagsInput.tsx';

export function CreateKeyDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('vt');
  const toast = useToast();
  const id = useId();
  const [name, setName] = useState('');
  const [values, setValues] = useState<string[]>([]);
  const key = name.trim();
  const { save, saving } = useSave(() => VtService.createVTag({ key, values }), {
    saved: t('create.done', { key }),
    failed: t('failed'),
  });
  const submit = async () => {
    if (!key) return toast.error(t('create.keyRequired'));
    if (await save()) onClose();
  };
  return (
    <FormDialog
      title={t('create.title')}
      submit={t('create.submit')}
      saving={saving}
      onClose={onClose}
      onSubmit={() => void submit()}
    >
      <div>
        <Label htmlFor={`${id}-key`} className="mb-1.5">
          {t('create.keyLabel')}
        </Label>
        <Input
          id={`${id}-key`}
          value={name}
          placeholder={t('create.keyPlaceholder')}
          onChange={event => setName(event.target.value)}
        />
      </div>
      <div>
        <Label htmlFor={`${id}-values`} className="mb-1.5">
          {t('create.valuesLabel')}
        </Label>
        <TagsInput
          id={`${id}-values`}
          values={values}
          placeholder={t('create.valuesPlaceholder')}
          onChange={setValues}
        />
      </div>
    </FormDialog>
  );
}
