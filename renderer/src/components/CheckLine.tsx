/*
 * Draws a checkbox with its text in one label, so a click on the text ticks it too; the parent
 * holds the state.
 */
import { cn } from './classNames.ts';

interface CheckLineProps {
  label: string;
  checked: boolean;
  /** Why it can't be ticked. */
  disabledBecause?: string | undefined;
  onChange: (checked: boolean) => void;
}

export function CheckLine({ label, checked, disabledBecause, onChange }: CheckLineProps) {
  // A non-empty reason disables the box, greys the text and becomes the tooltip.
  return (
    <label
      title={disabledBecause}
      className={cn('flex w-fit items-start gap-2', disabledBecause && 'text-muted-foreground')}
    >
      <input
        type="checkbox"
        className="mt-0.5 size-4 shrink-0 accent-brand"
        checked={checked}
        disabled={Boolean(disabledBecause)}
        onChange={event => onChange(event.target.checked)}
      />
      {label}
    </label>
  );
}
