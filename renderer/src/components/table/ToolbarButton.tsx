import type { ComponentProps, ReactNode } from 'react';
import { Button } from '../Button.tsx';
import { cn } from '../classNames.ts';

type ToolbarButtonProps = ComponentProps<'button'> & {
  icon: ReactNode;
  label: string;
  /** Leaves the label to screen readers. A window under 640 px does so anyway, unless `keepLabel` is set. */
  iconOnly?: boolean | undefined;
  keepLabel?: boolean | undefined;
  /** How many filters or sort keys are set. */
  count?: number | undefined;
};

export function ToolbarButton({
  icon,
  label,
  iconOnly,
  keepLabel,
  count = 0,
  className,
  ...props
}: ToolbarButtonProps) {
  return (
    <Button variant="ghost" className={cn('h-7 gap-2 px-2.5', className)} {...props}>
      {icon}
      <span className={cn(iconOnly ? 'sr-only' : !keepLabel && 'max-sm:sr-only')}>{label}</span>
      {count > 0 && (
        <span className="tnum flex h-4 min-w-4 items-center justify-center rounded-full bg-brand/12 px-1 text-[11px] leading-none text-brand-ink">
          {count}
        </span>
      )}
    </Button>
  );
}
