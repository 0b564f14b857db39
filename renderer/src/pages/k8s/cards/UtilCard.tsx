/*
 * Draws a card with a utilisation figure, a bar below it, a caption and a small area chart of
 * recent values. The two halves load apart: `loading` holds back the figure and the caption,
 * `seriesLoading` the chart, so either half can appear first. An unknown ratio stays undefined
 * down to the bar and reads as a dash, so that it is not mistaken for 0 %.
 */
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, AreaChart, ResponsiveContainer, YAxis } from 'recharts';
import { percentText } from '#common/percentText.ts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { cn } from '#page/components/classNames.ts';
import { prefersReducedMotion } from '#page/components/prefersReducedMotion.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { OverviewCard } from '../OverviewCard.tsx';
import { TONE_TEXT, utilTone } from '../tones.ts';
import { UtilBar } from '../UtilBar.tsx';

/**
 * `ratio` is a fraction, not a percentage: 0.42 is handed to `percentText` as 42.
 */
interface UtilCardProps {
  label: string;
  /** Of usage to what pods can have, where it is known. */
  ratio: number | undefined;
  /**
   * Undefined gives way to the general text on capacity; an empty string would not, since `??`
   * replaces null and undefined alone.
   */
  subtitle: string | undefined;
  loading: boolean;
  /**
   * Drawn from two points on, because a single one makes no line.
   */
  series: { v: number }[];
  seriesLoading: boolean;
}

/** How much of the processors or the memory is used, now and lately. */
export function UtilCard({ label, ratio, subtitle, loading, series, seriesLoading }: UtilCardProps) {
  const { t } = useTranslation('k8s');
  return (
    <OverviewCard title={label}>
      {loading ? (
        <Skeleton className="my-1.5 h-6 w-1/2" />
      ) : (
        <div
          className={cn(
            'tnum text-headline leading-tight font-semibold tracking-[-0.02em]',
            ratio === undefined ? 'text-muted-foreground' : TONE_TEXT[utilTone(ratio)],
          )}
        >
          {ratio === undefined ? '—' : percentText(ratio * 100)}
        </div>
      )}
      <UtilBar
        ratio={loading ? undefined : ratio}
        least={1}
        className={cn('mt-2 h-1.5', loading && 'motion-safe:animate-pulse')}
      />
      {loading ? (
        <Skeleton className="mt-2.5 w-2/3" />
      ) : (
        <div className="tnum mt-1.5 text-caption text-muted-foreground">{subtitle ?? t('cards.utilOfCapacity')}</div>
      )}
      <div className="mt-auto h-20 pt-3">
        {seriesLoading ? <Skeleton className="h-full" /> : series.length > 1 && <Sparkline series={series} />}
      </div>
    </OverviewCard>
  );
}

/**
 * The hidden axis runs from the smallest to the largest value, so the curve tells of change and
 * not of level: 0.50 to 0.52 climbs as high as 0.1 to 0.9.
 */
function Sparkline({ series }: { series: { v: number }[] }) {
  const { colors } = useChartTheme();
  // SVG ids hold for the whole document. With a fixed one, several cards on a page would refer to
  // the same gradient.
  const gradient = useId();
  return (
    <ResponsiveContainer width="100%" height="100%">
      <AreaChart data={series} margin={{ top: 2, right: 0, bottom: 0, left: 0 }}>
        <defs>
          <AreaGradient id={gradient} color={colors[0]} from={0.3} to={0} />
        </defs>
        <YAxis hide domain={['dataMin', 'dataMax']} />
        <Area
          type="monotone"
          dataKey="v"
          stroke={colors[0]}
          strokeWidth={1.5}
          fill={`url(#${gradient})`}
          isAnimationActive={!prefersReducedMotion}
        />
      </AreaChart>
    </ResponsiveContainer>
  );
}
