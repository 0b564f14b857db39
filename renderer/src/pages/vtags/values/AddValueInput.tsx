import { useQueryClient } from '@tanstack/react-query';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { type VTagKey, VtService } from '#page/api/VtService.ts';
import { focusAtOnce } from '#page/components/focusAtOnce.ts';
import { Input } from '#page/components/Input.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';

interface AddValueInputProps {
  vTag: VTagKey;
  onCreated: (valueId: string) => void;
}

/** Adds a value to a key, in the place where it will stand. */
export function AddValueInput(props: AddValueInputProps) {
  const { t } = useTranslation('vt');
  const [naming, setNaming] = useState(false);
  if (naming) return <ValueNameField {...props} onClose={() => setNaming(false)} />;
  return (
    <button
      type="button"
      data-picker-row=""
      className="flex h-7 items-center gap-1.5 rounded-control px-2 text-caption text-muted-foreground hover:text-foreground"
      onClick={() => setNaming(true)}
    >
      <Plus aria-hidden className="size-3.5" />
      {t('addValue')}
    </button>
  );
}

function ValueNameField({ vTag, onCreated, onClose }: AddValueInputProps & { onClose: () => void }) {
  const cache = useQueryClient();
  const reread = useReread();
  const { t } = useTranslation('vt');
  const toast = useToast();
  const whenShown = useWhenShown();
  const [text, setText] = useState('');
  const { save, saving } = useSave((value: string) => VtService.addVTagValues(vTag.keyId, { values: [value] }), {
    failed: t('failed'),
  });
  const submit = async () => {
    if (saving) return undefined;
    const name = text.trim();
    if (!name) return onClose();
    if (vTag.values?.some(({ value }) => value === name)) return toast.error(t('home.valueExists', { value: name }));
    if (!(await save(name))) return;
    // Only the list tells under which id the engine keeps it.
    await reread(qk.vt.list());
    // Whoever has closed the field meanwhile doesn't want the value to be chosen any more.
    whenShown(() => {
      onClose();
      const list = cache.getQueryData<Awaited<ReturnType<typeof VtService.listVTags>>>(qk.vt.list())?.data?.list;
      const created = list?.find(({ keyId }) => keyId === vTag.keyId)?.values?.find(({ value }) => value === name);
      if (created) onCreated(created.id);
    });
  };
  return (
    <div className="flex items-center gap-2 py-0.5">
      <Input
        ref={focusAtOnce}
        value={text}
        readOnly={saving}
        aria-label={t('addValue')}
        placeholder={t('home.newValuePlaceholder')}
        className="h-7 px-2"
        onChange={event => setText(event.target.value)}
        onBlur={() => !text.trim() && onClose()}
        onKeyDown={event => {
          event.stopPropagation();
          // An input method's Enter only picks the characters.
          if (event.nativeEvent.isComposing) return;
          if (event.key === 'Enter') void submit();
          if (event.key === 'Escape') onClose();
        }}
      />
      {saving && <Spinner className="size-4" />}
    </div>
  );
}
