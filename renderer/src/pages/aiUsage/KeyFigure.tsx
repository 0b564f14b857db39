import type { LucideIcon } from 'lucide-react';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';

interface KeyFigureProps {
  Icon: LucideIcon;
  label: string;
  value?: string;
  /** What the pointer is told; the value by default. */
  title?: string;
  /** A smaller figure, for names. */
  compact?: boolean;
  /** In place of the value. */
  pill?: { text: string; tone: 'secondary' | 'success' | 'warning' };
}

/** One key figure. */
export function KeyFigure({ Icon, label, value = '', title = value, compact = false, pill }: KeyFigureProps) {
  return (
    <section
      aria-label={label}
      className="flex min-h-[86px] min-w-0 flex-col justify-between gap-2 rounded-card border border-border bg-card px-4 py-3"
    >
      <div className="flex items-center gap-2 text-caption text-muted-foreground">
        <Icon aria-hidden className="size-4 shrink-0" />
        <span className="truncate">{label}</span>
      </div>
      {pill ? (
        <Badge variant={pill.tone} className="tnum h-6 w-fit px-2.5 text-body">
          {pill.text}
        </Badge>
      ) : (
        <div
          title={title}
          className={cn(
            'tnum truncate leading-tight font-semibold',
            compact ? 'text-[18px]' : 'text-[24px] tracking-[-0.02em]',
          )}
        >
          {value}
        </div>
      )}
    </section>
  );
}
