import { cn } from '#page/components/classNames.ts';
import { TONE_GROUND, utilTone } from './tones.ts';

interface UtilBarProps {
  /** Of usage to what pods can have. Without one the track stays empty. */
  ratio: number | undefined;
  /** So many percent are always visible. */
  least: number;
  className?: string;
}

export function UtilBar({ ratio, least, className }: UtilBarProps) {
  return (
    <div className={cn('h-1 overflow-hidden rounded-full bg-foreground/10', className)}>
      {ratio !== undefined && (
        <div
          className={cn('h-full rounded-full', TONE_GROUND[utilTone(ratio)])}
          style={{ width: `${Math.max(Math.min(ratio * 100, 100), least)}%` }}
        />
      )}
    </div>
  );
}
