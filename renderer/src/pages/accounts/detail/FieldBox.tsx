import { Eye, EyeOff } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '#page/components/IconButton.tsx';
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
        <IconButton label={t(revealed ? 'credentialFields.hide' : 'credentialFields.show')} onClick={onToggle}>
          <ToggleIcon aria-hidden />
        </IconButton>
      )}
    </div>
  );
}
