import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { TONE_TEXT, utilTone } from '../tones.ts';
import { UtilBar } from '../UtilBar.tsx';

/** How much of a cluster is used, as one line. */
export function UtilMini({ label, ratio }: { label: string; ratio: number | undefined }) {
  return (
    <div className="flex items-center gap-2 text-caption">
      <span className="w-13 shrink-0 truncate text-muted-foreground">{label}</span>
      <UtilBar ratio={ratio} least={2} className="flex-1" />
      <span
        className={cn(
          'tnum w-14 shrink-0 text-right',
          ratio === undefined ? 'text-muted-foreground' : TONE_TEXT[utilTone(ratio)],
        )}
      >
        {ratio === undefined ? '—' : percentText(ratio * 100)}
      </span>
    </div>
  );
}
