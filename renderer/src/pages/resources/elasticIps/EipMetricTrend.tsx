/*
 * Binds the shared LabelledTrend to the label keys and units of the EIP metrics.
 */
import { LabelledTrend, type LabelledTrendProps, type TrendTexts } from '../detail/LabelledTrend.tsx';

/**
 * The two traffic metrics carry no unit here, unlike the rates.
 */
const TEXTS: TrendTexts = {
  'resource.eipOutRatePct': { textKey: 'resource:detail.eipOutRatePct', unit: '%' },
  'resource.eipOutBits': { textKey: 'resource:detail.eipOutBits', unit: 'bps' },
  'resource.eipInBits': { textKey: 'resource:detail.eipInBits', unit: 'bps' },
  'resource.eipOutTraffic': { textKey: 'resource:detail.eipOutTraffic' },
  'resource.eipInTraffic': { textKey: 'resource:detail.eipInTraffic' },
};

/**
 * The texts come after the spread, so this table wins over one in the props.
 */
export const EipMetricTrend = (trend: LabelledTrendProps) => <LabelledTrend {...trend} texts={TEXTS} />;
