/*
 * Binds the shared LabelledTrend to the label keys and units of the load balancer metrics.
 */
import { LabelledTrend, type LabelledTrendProps, type TrendTexts } from '../detail/LabelledTrend.tsx';

/**
 * Metrics without a unit here are connections, hosts and LCU.
 */
const TEXTS: TrendTexts = {
  'resource.lbActiveConn': { textKey: 'resource:detail.lbActiveConn' },
  'resource.lbQps': { textKey: 'resource:detail.lbQps', unit: 'QPS' },
  'resource.lbInKbps': { textKey: 'resource:detail.lbInKbps', unit: 'Kbps' },
  'resource.lbOutKbps': { textKey: 'resource:detail.lbOutKbps', unit: 'Kbps' },
  'resource.lbHealthyHost': { textKey: 'resource:detail.lbHealthyHost' },
  'resource.lbLcu': { textKey: 'resource:detail.lbLcu' },
};

/**
 * The texts follow the spread and so replace any passed in.
 */
export const LbMetricTrend = (trend: LabelledTrendProps) => <LabelledTrend {...trend} texts={TEXTS} />;
