/*
 * Fills an AttrField with a monospaced value and, unless the value is empty, a button that copies
 * it and confirms with a toast.
 */
import { useTranslation } from 'react-i18next';
import { CopyMark } from '#page/components/CopyMark.tsx';
import { useCopy } from '#page/components/useCopy.ts';
import { useToast } from '#page/components/useToast.tsx';
import { AttrField, type AttrFieldProps } from './AttrField.tsx';

/**
 * Counts characters in the toast only; the copy and the title keep the whole value.
 */
const MAX_SHOWN = 24;

/** A property whose value can be copied. */
export function CopyableField(props: AttrFieldProps) {
  const { label, value } = props;
  return (
    <AttrField {...props}>
      <span className="truncate font-mono text-caption select-text" title={value}>
        {value || '—'}
      </span>
      {value && <CopyButton label={label} value={value} />}
    </AttrField>
  );
}

function CopyButton({ label, value }: Pick<AttrFieldProps, 'label' | 'value'>) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const { copied, copy } = useCopy();
  const copyValue = async () => {
    // No confirmation unless the copy reports success.
    if (!(await copy(value))) return;
    // A value of 30 characters is shown as its first 24 and an ellipsis, one of 24 in full.
    toast.success(`${label} ${value.length > MAX_SHOWN ? `${value.slice(0, MAX_SHOWN)}…` : value}`);
  };

  // Hidden by opacity alone, so the button can still be reached by keyboard and shows itself on
  // focus.
  return (
    <button
      type="button"
      aria-label={`${t('billExport.copy')} ${label}`}
      className="shrink-0 rounded text-muted-foreground opacity-0 group-hover/field:opacity-100 hover:text-foreground focus-visible:opacity-100"
      onClick={() => void copyValue()}
    >
      <CopyMark copied={copied} className="size-3.5" />
    </button>
  );
}
