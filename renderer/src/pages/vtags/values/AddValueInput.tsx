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
import { idsOf, useMakeOnce } from '#page/components/useMakeOnce.ts';
import { useSave } from '#page/components/useSave.ts';
import { listedValues } from './typedValues.ts';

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
  const whenShown = useWhenShown();
  const [text, setText] = useState('');
  const [isList, setIsList] = useState(false);
  const typed = text.trim();
  const names = isList ? listedValues(text) : typed ? [typed] : [];
  const addOnce = useMakeOnce({
    // All of them are made together, or none.
    findAlike: async (made: string[]) => {
      const tags = (await VtService.listVTags()).data?.list ?? [];
      const values = tags.find(({ keyId }) => keyId === vTag.keyId)?.values ?? [];
      const alike = idsOf(values, ({ value }) => made.includes(value));
      return alike.length === made.length ? [alike.join()] : [];
    },
    make(values) {
      const taken = vTag.values?.find(({ value }) => values.includes(value));
      if (taken) throw Object.assign(new Error(t('home.valueExists', { value: taken.value })), { status: 409 });
      return VtService.addVTagValues(vTag.keyId, { values });
    },
    remove: ids => Promise.all(ids.split(',').map(id => VtService.deleteVTagVal(vTag.keyId, id))),
    isAnother: (next, before) => !next.some(value => before.includes(value)),
  });
  const { save, saving } = useSave(addOnce, { failed: t('failed') });
  const submit = async () => {
    if (saving) return undefined;
    if (names.length === 0) return onClose();
    if (!(await save(names))) return;
    // Only the list tells under which id the engine keeps it.
    await reread(qk.vt.list());
    // Whoever has closed the field meanwhile doesn't want the value to be chosen any more.
    whenShown(() => {
      onClose();
      const list = cache.getQueryData<Awaited<ReturnType<typeof VtService.listVTags>>>(qk.vt.list())?.data?.list;
      const created = list?.find(({ keyId }) => keyId === vTag.keyId)?.values?.find(({ value }) => value === names[0]);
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
        onChange={event => {
          setText(event.target.value);
          if (!event.target.value.trim()) setIsList(false);
        }}
        onPaste={event => {
          // The field has one line, and would join what stands on several.
          const pasted = listedValues(event.clipboardData.getData('text'));
          if (pasted.length < 2) return;
          event.preventDefault();
          // Of a list that has grown since it was pasted before, only what is new is left to add.
          const added = pasted.filter(name => !vTag.values?.some(({ value }) => value === name));
          setText([...names, ...(added.length > 0 ? added : pasted)].join('; '));
          setIsList(true);
        }}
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
