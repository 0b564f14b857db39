import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { useKeptFocus } from './useKeptFocus.ts';

type IconButtonProps = Omit<ComponentProps<'button'>, 'aria-label' | 'title'> & {
  /** What it does: its accessible name, and what the pointer is told. */
  label: string;
};

/** A quiet square with an icon alone, for the edge of a field, a heading or a calendar. */
export function IconButton({ label, className, ...props }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      className={cn(
        'inline-grid size-7 shrink-0 place-items-center align-middle rounded-control text-muted-foreground transition-colors duration-150',
        'hover:bg-accent hover:text-foreground disabled:pointer-events-none disabled:opacity-40 [&_svg]:size-4',
        className,
      )}
      {...useKeptFocus(props)}
    />
  );
}
