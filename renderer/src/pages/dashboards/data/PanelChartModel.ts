import type { Granularity } from '#common/billRecords.ts';

/** What all panels of a dashboard show alike. */
export interface PanelRange {
  granularity: Granularity;
  /** First and last day. */
  from: string;
  to: string;
  /** The days to come of the running month belong to it, too. */
  toMonthEnd?: boolean;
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
  /** Of money: what was invoiced for all of it, which credits may have paid. */
  invoiced?: number;
  /** Quantities, not money. */
  usageMode: boolean;
  /** Of bills: by what they are shown, which is months where no day has any. */
  granularity?: Granularity;
}
