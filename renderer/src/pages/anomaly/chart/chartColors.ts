// Payment is blue and invoice red, in both themes.
import type { Metric } from '#common/billRecords.ts';

const CHART_PAYMENT_PRIMARY = '#5470C6';
const CHART_INVOICE_PRIMARY = '#9c3737';
const CHART_PAYMENT_SECONDARY = '#738ddb';
const CHART_INVOICE_SECONDARY = '#c27a7a';

export const CHART_BAND_COLOR = '#91CC75';
export const IGNORED_COLOR = '#eab308';
export const THRESHOLD_COLOR = '#ef4444';

export const MAIN_COLORS: Record<Metric, string> = { payment: CHART_PAYMENT_PRIMARY, invoice: CHART_INVOICE_PRIMARY };

/** Of a metric that only accompanies the other one. */
export const COMPANION_COLORS: Record<Metric, string> = {
  payment: CHART_PAYMENT_SECONDARY,
  invoice: CHART_INVOICE_SECONDARY,
};
