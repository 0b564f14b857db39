import { Eye, EyeOff } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { maskValue } from './maskValue.ts';

interface FieldBoxProps {
  label: string;
  value: string;
  revealed?: boolean;
  /** With it the value is masked until it is revealed. */
  onToggle?: (() => void) | undefined;
}

/** One stored value. */
export function FieldBox({ label, value, revealed = false, onToggle }: FieldBoxProps) {
  const { t } = useTranslation('account');
  const open = !onToggle || revealed;
  const toggleLabel = t(revealed ? 'credentialFields.hide' : 'credentialFields.show');
  const ToggleIcon = revealed ? EyeOff : Eye;
  return (
    <div className="flex min-w-0 items-center gap-2 rounded-control bg-foreground/4 py-2 pr-1.5 pl-3">
      <div className="min-w-0 flex-1">
        <div className="truncate text-caption text-muted-foreground">{label}</div>
        <div className="truncate font-mono select-text" title={onToggle && revealed ? value : undefined}>
          {open ? value || '—' : maskValue(value)}
        </div>
      </div>
      {onToggle && (
        <button
          type="button"
          aria-label={toggleLabel}
          title={toggleLabel}
          onClick={onToggle}
          className="flex size-7 shrink-0 items-center justify-center rounded-control text-muted-foreground hover:bg-accent hover:text-foreground"
        >
          <ToggleIcon aria-hidden className="size-4" />
        </button>
      )}
    </div>
  );
}
