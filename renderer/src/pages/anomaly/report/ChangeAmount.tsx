import { ArrowDownRight, ArrowUpRight } from 'lucide-react';
import { cn } from '#page/components/classNames.ts';
import { changeDirection, cleanAmount } from './changeText.ts';

interface ChangeAmountProps {
  value?: string | null | undefined;
  small?: boolean;
  /** Leaves the colour to the change that matters most. */
  subtle?: boolean;
}

/** A change as the engine wrote it, with an arrow for its mark. */
export function ChangeAmount({ value, small = false, subtle = false }: ChangeAmountProps) {
  if (!value) return null;
  const direction = changeDirection(value);
  const color = { rise: 'text-destructive', fall: 'text-success', none: 'text-muted-foreground' }[direction];
  const arrow = 'size-3.5 shrink-0';
  return (
    <span
      className={cn(
        'tnum inline-flex items-center gap-1 whitespace-nowrap',
        small ? 'text-caption' : 'font-medium',
        subtle ? 'text-foreground' : color,
      )}
    >
      {direction === 'rise' && <ArrowUpRight aria-hidden className={arrow} />}
      {direction === 'fall' && <ArrowDownRight aria-hidden className={arrow} />}
      {cleanAmount(value)}
    </span>
  );
}
