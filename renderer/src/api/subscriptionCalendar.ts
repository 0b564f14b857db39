import type { BillIncludes, List, Metric, TimePeriod } from '#common/billRecords.ts';

export interface SubscriptionCalendarRequest {
  start: string;
  end: string;
  /** The days of a range, the entries of a posted day, or those behind a day's forecast. */
  mode: 'summary' | 'resources' | 'estimate';
  toCurrency: string;
  groupBy: string;
  includes: BillIncludes;
  sortBy?: Metric;
  date?: string;
  /** From 1. */
  page?: number;
  pageSize?: number;
}

export interface SubscriptionCalendarData {
  days?: List<SubscriptionCalendarDay>;
  entries?: List<SubscriptionCalendarEntry>;
  total?: number;
  asOf?: string;
  dataStatus?: string;
  termsAvailable?: boolean;
  /** What the engine expects for a range that it was asked for at once. */
  paymentEstimate?: unknown;
  invoiceEstimate?: unknown;
}

/** What a sound answer may leave out. */
export const EMPTY_CALENDAR = {
  total: 0,
  days: [{ payment: 0, invoice: 0, previousPayment: 0, previousInvoice: 0 }],
  entries: [{ date: '', payment: 0, invoice: 0, history: [{ date: '', payment: 0, invoice: 0 }] }],
};

export interface SubscriptionCalendarDay {
  date: string;
  currency: string;
  payment: number;
  invoice: number;
  hasSubscriptions: boolean;
  /** The month before was charged, too. */
  repeated: boolean;
  previousPayment: number;
  previousInvoice: number;
  previousAvailable: boolean;
}

export interface SubscriptionCalendarEntry {
  id: string;
  month: string;
  /** "" when only the month is known. */
  date: string;
  dateBasis: string;
  status: string;
  item: string;
  eventType: string;
  recurrenceStatus: string;
  accountId: string;
  accountName: string;
  accountType: string;
  serviceCode: string;
  serviceName: string;
  regionCode: string;
  regionName: string;
  resourceId: string;
  resourceName: string;
  mrn: string;
  billingObjectKind: string;
  commitmentArn: string;
  commitmentId: string;
  commitmentType: string;
  billingFrequency: string;
  paymentOption: string;
  termDuration: number | string;
  termUnit: string;
  contractStart: string;
  contractEnd: string;
  billingDates?: List<string>;
  orderIds?: List<string>;
  specifications?: List<string>;
  formulas?: List<string>;
  servicePeriods?: List<TimePeriod>;
  tradeTimes?: List<string>;
  payment: number;
  invoice: number;
  currency: string;
  history?: List<{ month: string; date: string; eventType: string; payment: number; invoice: number }>;
  historyMonths?: List<string>;
  changes?: List<{ component: string; parameter: string; before: string; after: string }>;
  sourceResourceIds?: List<string>;
}
