import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';
import { AttrField, type AttrFieldProps } from './AttrField.tsx';

const COPIED_MS = 1500;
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
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  async function copy() {
    try {
      await navigator.clipboard.writeText(value);
    } catch {
      // Nothing was copied, and nothing says so.
      return;
    }
    setCopied(true);
    toast.success(`${label} ${value.length > MAX_SHOWN ? `${value.slice(0, MAX_SHOWN)}…` : value}`);
  }

  const Icon = copied ? Check : Copy;
  return (
    <button
      type="button"
      aria-label={`${t('billExport.copy')} ${label}`}
      className="shrink-0 rounded text-muted-foreground opacity-0 group-hover/field:opacity-100 hover:text-foreground focus-visible:opacity-100"
      onClick={() => void copy()}
    >
      <Icon aria-hidden className={copied ? 'size-3.5 text-success' : 'size-3.5'} />
    </button>
  );
}
