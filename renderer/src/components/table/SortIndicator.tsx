/*
 * Draws an up and a down triangle and darkens the one that matches the sort direction; with false
 * or undefined both stay pale.
 */
import { cn } from '../classNames.ts';

export function SortIndicator({ dir }: { dir?: 'asc' | 'desc' | false | undefined }) {
  const mark = (active: boolean) => cn('fill-muted-foreground/45', active && 'fill-foreground');
  return (
    <svg aria-hidden width="7" height="10" viewBox="0 0 7 10" className="shrink-0">
      <path d="M3.5 0 7 4H0z" className={mark(dir === 'asc')} />
      <path d="M3.5 10 0 6h7z" className={mark(dir === 'desc')} />
    </svg>
  );
}
