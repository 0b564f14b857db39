import type { Granularity } from '#common/billRecords.ts';

/** What all panels of a dashboard show alike. */
export interface PanelRange {
  granularity: Granularity;
  /** First and last day. */
  from: string;
  to: string;
  /** Into which money is converted; "" leaves it as it is. */
  toCurrency: string;
}

export interface PanelRow {
  /** A day or a month. */
  timestamp: string;
  /** One for each series, by its place: a name may be anything. Undefined where nothing is posted yet. */
  values: readonly (number | undefined)[];
}

/** Values over time. */
export interface PanelChartModel {
  rows: readonly PanelRow[];
  /** In the order in which they are drawn. */
  series: readonly string[];
  /** Of usage quantities; "" for money. */
  unit: string;
  currency: string;
  /** Quantities, not money. */
  usageMode: boolean;
}
