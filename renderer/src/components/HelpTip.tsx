/*
 * Wraps a small icon button in a tooltip; one text serves as the tip and as the button's
 * accessible name, because the icon is hidden from screen readers.
 */
import { Info } from 'lucide-react';
import { cn } from './classNames.ts';
import { WithTooltip } from './WithTooltip.tsx';

/** An "i" that explains what it stands beside. */
export function HelpTip({ text, className }: { text: string; className?: string }) {
  return (
    <WithTooltip tip={text}>
      <button
        type="button"
        aria-label={text}
        className={cn('inline-flex rounded-full text-muted-foreground', className)}
      >
        <Info aria-hidden className="size-3.5" />
      </button>
    </WithTooltip>
  );
}
