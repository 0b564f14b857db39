/*
 * Gives the shared trend chart the names of NAT metrics, keyed by metric id.
 */
import { LabelledTrend, type LabelledTrendProps, type TrendTexts } from '../detail/LabelledTrend.tsx';

/**
 * Only the two water percentages carry a unit; the other metrics have just a label.
 */
const TEXTS: TrendTexts = {
  'resource.natConnWaterPct': { textKey: 'resource:detail.natConnWaterPct', unit: '%' },
  'resource.natConnActive': { textKey: 'resource:detail.natConnActive' },
  'resource.natNewConnWaterPct': { textKey: 'resource:detail.natNewConnWaterPct', unit: '%' },
  'resource.natNewConn': { textKey: 'resource:detail.natNewConn' },
  'resource.natThroughput': { textKey: 'resource:detail.natThroughput' },
  'resource.natPortAllocErr': { textKey: 'resource:detail.natPortAllocErr' },
  'resource.natSessionDrop': { textKey: 'resource:detail.natSessionDrop' },
};

/**
 * `texts` comes after the spread, so a value inside `trend` cannot replace this map.
 */
export const NatMetricTrend = (trend: LabelledTrendProps) => <LabelledTrend {...trend} texts={TEXTS} />;
