/*
 * Writes a tab's title and, if its meta has one, a dimmed subtitle after a dot, cut off together
 * on one line.
 */
import { cn } from '#page/components/classNames.ts';
import type { TabFace } from './tabFaces.ts';

export function TabTitle({ face, className }: { face: TabFace; className?: string }) {
  const subtitle = face.meta?.subtitle;
  return (
    <span className={cn('min-w-0 truncate text-caption', className)}>
      {face.title}
      {subtitle && <span className="text-[11px] font-normal text-muted-on-shell">{` · ${subtitle}`}</span>}
    </span>
  );
}
