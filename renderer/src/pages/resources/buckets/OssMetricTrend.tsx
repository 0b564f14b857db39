/*
 * Wraps LabelledTrend with the texts and the date range for a bucket's figures.
 */
import { useUtcToday } from '#page/components/useToday.ts';
import { LabelledTrend, type LabelledTrendProps, type TrendTexts } from '../detail/LabelledTrend.tsx';
import { monthRange } from './bucketFigures.ts';

const TREND_LABEL: TrendTexts = {
  'resource.ossOutBytes': { textKey: 'resource:detail.ossOutTraffic' },
  'resource.ossRequests': { textKey: 'resource:detail.ossReqCount' },
  'resource.ossStorage': { textKey: 'resource:detail.ossStorage' },
  'resource.ossObjects': { textKey: 'resource:detail.ossObjects' },
};

/** Traffic comes in bytes. */
const MEGABYTES = { unit: 'MB', perUnit: 1e6 };

/** How one of a bucket's figures went since the month began. */
export function OssMetricTrend(trend: LabelledTrendProps) {
  // On the 17th this runs from the month's start to the 17th. The day is a UTC one, so near
  // midnight it can differ from the reader's own.
  const range = monthRange(useUtcToday());
  const isTraffic = /send|recv/i.test(trend.metric.id);
  // The caller's props are spread first, so the texts and range set here win.
  return <LabelledTrend {...trend} texts={TREND_LABEL} range={range} {...(isTraffic && MEGABYTES)} />;
}
