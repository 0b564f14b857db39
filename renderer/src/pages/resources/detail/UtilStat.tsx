/*
 * Draws tiles that show how far a resource is used, each with a figure and, where known, a peak
 * and a bar. ComputeUtilisation picks the processor and memory figures and turns findings into
 * accents, Utilisation turns a figure into texts and a percentage, and UtilStat lays out what it
 * is given. ComputeUtilisation returns a fragment, so its two tiles can sit directly in a grid
 * such as StatTiles, next to others.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { UtilMetric } from '#common/inventoryRecords.ts';
import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { clampPercent } from '../clampPercent.ts';

export type Accent = 'orange' | 'blue';

interface UtilStatProps {
  label: string;
  sub?: string | undefined;
  /**
   * Already formatted as text; the bar goes by `pct` alone, so a caller has to keep the two in
   * step.
   */
  value: string;
  peak?: string | undefined;
  note?: string | undefined;
  /** There is no figure. */
  muted: boolean;
  accent?: Accent | undefined;
  /** How far the bar is filled, in percent; without it there is none. */
  pct?: number | undefined;
}

/**
 * Class names are written out in full because Tailwind finds them by scanning the source; names
 * put together at run time would get no styles.
 */
const UTIL_TONE: Record<Accent, string> = { orange: 'text-orange', blue: 'text-info' };
const FRAME: Record<Accent, string> = { orange: 'border-orange/30 bg-orange/8', blue: 'border-info/30 bg-info/8' };

/** One figure of how a resource is used. */
export function UtilStat({ label, sub, value, peak, note, muted, accent, pct }: UtilStatProps) {
  const { t } = useTranslation('resource');
  // An accent wins over `muted`: a tile that has a finding but no figure keeps the colour of the
  // finding.
  const tone = accent ? UTIL_TONE[accent] : muted && 'text-muted-foreground';
  return (
    <div className={cn('min-w-0 rounded-control border border-border px-3 py-2', accent && FRAME[accent])}>
      <div className="truncate text-caption text-muted-foreground" title={label}>
        {label}
        {sub && <span className="text-[11px]">{` ${sub}`}</span>}
      </div>
      <div className="tnum flex items-baseline gap-2">
        <span className={cn('text-[17px] leading-6 font-semibold', tone)}>{value}</span>
        {peak && <span className="text-[11px] text-muted-foreground">{`${peak} ${t('detail.peak')}`}</span>}
      </div>
      {pct !== undefined && !muted && (
        <div className="mt-1 mb-0.5 h-1 overflow-hidden rounded-full bg-foreground/8">
          <div
            className={cn('h-full rounded-full', accent === 'orange' ? 'bg-orange-fill' : 'bg-chart-1')}
            style={{ width: `${clampPercent(pct)}%` }}
          />
        </div>
      )}
      {note && <div className="text-[11px] text-muted-foreground">{note}</div>}
    </div>
  );
}

interface UtilisationProps {
  label: string;
  sub?: string | undefined;
  figure: UtilMetric | undefined;
  accent?: Accent | undefined;
}

/** A figure in percent, with its peak. */
export function Utilisation({ figure, ...tile }: UtilisationProps) {
  // A figure that is missing or not available becomes a muted dash without peak or bar, so it
  // can't be mistaken for a measured 0.
  if (!figure?.available) return <UtilStat {...tile} value="—" muted />;
  // The average steps in only where there is no P95. A P95 of 0 stays 0, while a missing one with
  // an average of 12 makes both the text and the bar go by 12.
  const value = figure.p95 ?? figure.avg;
  return (
    <UtilStat
      {...tile}
      value={percentText(value)}
      peak={figure.max === undefined ? undefined : percentText(figure.max)}
      pct={value}
      muted={false}
    />
  );
}

interface ComputeUtilisationProps {
  metrics: Record<string, UtilMetric> | null | undefined;
  flags: readonly string[] | null | undefined;
}

/** How much is used of the processors and the memory, marked where a finding is about that. */
export function ComputeUtilisation({ metrics, flags }: ComputeUtilisationProps) {
  const { t } = useTranslation('resource');
  // Without flags this gives undefined, which the conditions below take as no. For the memory
  // `memHigh` is asked first, so a resource with both `memHigh` and `memOver` is marked orange.
  const has = (flag: string) => flags?.includes(flag);
  return (
    <>
      <Utilisation
        label={t('detail.cpuUtil')}
        figure={metrics?.['cpuUtil']}
        accent={has('cpuOver') ? 'blue' : undefined}
      />
      <Utilisation
        label={t('detail.memUtil')}
        figure={metrics?.['memUtil']}
        accent={has('memHigh') ? 'orange' : has('memOver') ? 'blue' : undefined}
      />
    </>
  );
}

/** Tiles of equal width. */
export const StatTiles = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-[repeat(auto-fit,minmax(170px,1fr))] gap-2">{children}</div>
);
