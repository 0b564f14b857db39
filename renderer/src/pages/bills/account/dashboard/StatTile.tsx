import type { LucideIcon } from 'lucide-react';
import { cn } from '#page/components/classNames.ts';
import { amountFontSizeClass } from '#page/components/money/amountFontSizeClass.ts';

const tones = {
  default: 'bg-foreground/6 text-muted-on-shell',
  success: 'bg-success/12 text-success',
  warning: 'bg-warning/12 text-warning',
  info: 'bg-info/12 text-info',
};

interface StatTileProps {
  icon: LucideIcon;
  label: string;
  value: string;
  tone?: keyof typeof tones;
  /** The figure that the row is about. */
  emphasis?: boolean;
}

export function StatTile({ icon: Icon, label, value, tone = 'default', emphasis = false }: StatTileProps) {
  return (
    <div
      className={cn(
        'flex min-w-0 items-center gap-3 rounded-card border border-border bg-card px-4 py-3',
        emphasis && 'border-success/35 bg-[color-mix(in_srgb,rgb(var(--success))_6%,rgb(var(--card)))]',
      )}
    >
      <span className={cn('flex size-9 shrink-0 items-center justify-center rounded-card', tones[tone])}>
        <Icon aria-hidden className="size-4" />
      </span>
      <div className="min-w-0 flex-1">
        <div className="truncate text-caption text-muted-foreground" title={label}>
          {label}
        </div>
        <div
          className={cn(
            amountFontSizeClass(value, 2),
            'tnum mt-1 leading-7 font-semibold wrap-anywhere',
            emphasis && 'text-success',
          )}
        >
          {value}
        </div>
      </div>
    </div>
  );
}
