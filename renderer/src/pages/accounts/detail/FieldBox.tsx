import { RevealButton } from '../parts/RevealButton.tsx';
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
  const open = !onToggle || revealed;
  return (
    <div className="flex min-w-0 items-center gap-2 rounded-control bg-foreground/4 py-2 pr-1.5 pl-3">
      <div className="min-w-0 flex-1">
        <div className="truncate text-caption text-muted-foreground">{label}</div>
        <div className="truncate font-mono select-text" title={onToggle && revealed ? value : undefined}>
          {open ? value || '—' : maskValue(value)}
        </div>
      </div>
      {onToggle && <RevealButton revealed={revealed} onToggle={onToggle} />}
    </div>
  );
}
