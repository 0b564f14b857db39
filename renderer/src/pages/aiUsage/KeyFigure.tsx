import type { LucideIcon } from 'lucide-react';
import { cn } from '#page/components/classNames.ts';

const TONES = { good: 'text-success', fair: 'text-warning', low: 'text-muted-foreground' };

interface KeyFigureProps {
  Icon: LucideIcon;
  label: string;
  /** False until the usage has been read. */
  isKnown: boolean;
  value: string;
  /** What the pointer is told; the value by default. */
  title?: string;
  /** The value is no number: its digits needn't align. */
  isName?: boolean;
  tone?: keyof typeof TONES;
}

/** One key figure. */
export function KeyFigure({ Icon, label, isKnown, value, title = value, isName = false, tone }: KeyFigureProps) {
  return (
    <section
      aria-label={label}
      className="flex min-h-[86px] min-w-0 flex-col justify-between gap-2 rounded-card border border-border bg-card px-4 py-3"
    >
      <div className="flex items-center gap-2 text-caption text-muted-foreground">
        <Icon aria-hidden className="size-4 shrink-0" />
        <span className="truncate">{label}</span>
      </div>
      <div
        title={isKnown ? title : undefined}
        className={cn(
          'truncate text-[20px] leading-7 font-semibold tracking-[-0.02em]',
          !isName && 'tnum',
          tone && TONES[tone],
        )}
      >
        {isKnown ? value : '—'}
      </div>
    </section>
  );
}
