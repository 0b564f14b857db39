import { z } from 'zod';
import type { Amount, BillMoney, Granularity, List, TimePeriod } from '#common/billRecords.ts';
import { addDays, isWholeMonths, monthBefore, monthEnd } from '#common/period.ts';
import { bucketsOf, segments } from '#common/segments.ts';
import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import type { EngineClient } from './engineClient.ts';
import type { Fact } from './table.ts';

/** An item of a tool's result, where it is more than data. */
export type ResultItem =
  | { type: 'text'; text: string }
  | { type: 'resource'; resource: { uri: string; mimeType: string; blob: string } };

export interface DataTool {
  name: string;
  description: string;
  inputSchema: z.ZodObject;
  /** Takes input that the schema has passed. */
  read: (engine: EngineClient, input: Record<string, unknown>) => Promise<object | ResultItem[]>;
}

/**
 * Ties what a tool reads to the input that its schema lets through. What a model made up, such as a provider for the sum of
 * all accounts, is refused: left out in silence, the answer would pass for what was asked.
 */
export const dataTool = <Schema extends z.ZodObject>(
  name: string,
  description: string,
  inputSchema: Schema,
  read: (engine: EngineClient, input: z.infer<Schema>) => Promise<object | ResultItem[]>,
): DataTool => ({ name, description, inputSchema: inputSchema.strict(), read: read as DataTool['read'] });

// Ids become part of a path.
export const anyId = z.string().regex(/^(?!\.{1,2}$)[^/\\?#%\s]+$/, 'Not an id');
export const accountId = anyId.describe('Id of a cloud account, from qan_accounts');
export const accessId = z
  .string()
  .optional()
  .describe('Of a shared account or organisation: the accessId of its entry');
export const month = z.string().regex(/^\d{4}-(?:0[1-9]|1[0-2])$/, 'Not a month (YYYY-MM)');
const DATE = /^\d{4}-(?:0[1-9]|1[0-2])(?:-[0-3]\d)?$/;
export const period = {
  start: z.string().regex(DATE).describe('First month (YYYY-MM) or day (YYYY-MM-DD)'),
  end: z.string().regex(DATE).describe('Last month or day; it belongs to the period'),
};
export const granularity = z
  .enum(['monthly', 'daily'])
  .optional()
  .describe('Absent: the whole months of the period, and the days outside of them');
const keyWithValues = z.object({ key: z.string(), values: z.array(z.string()) });
export const filters = z
  .array(keyWithValues)
  .default([])
  .describe(
    'Keep only these values of a dimension, written as qan_bill_dims lists them, for instance {"key": "service", "values": ["Amazon EC2"]}; of a virtual tag by "vtag::KEY"',
  );
export const tagFilter = keyWithValues.optional().describe('Keep only these values of a cloud tag');
export const amount = z
  .enum(['payment', 'invoice', 'coupon', 'price'])
  .default('payment')
  .describe('payment: the cash payable; invoice: the billed amount; coupon: the credits; price: the list price');
/** Nobody can tell how much the others will be. */
export const isEstimated = (of: z.infer<typeof amount>): boolean => of === 'payment' || of === 'invoice';
export const currency = z.string().default('').describe('Currency code to convert to; empty: the own currency');
export const top = z
  .number()
  .int()
  .min(1)
  .max(200)
  .default(20)
  .describe('How many of the largest to list; the others are added up');
/** What is asked of one account. */
export const ofAccount = { accountId, ...period, filters, tag: tagFilter, currency, top, accessId };

/** Where several accounts come together: what the user's pages show, unless another is asked for. */
export const reportingCurrency = (asked: string): string => asked || process.env['QAN_CURRENCY'] || 'USD';

type Bill = Partial<BillMoney> & { noData?: boolean };

/** One of a bill's amounts. */
export function factOf(name: string, period: string, bill: Bill, wanted: z.infer<typeof amount>): Fact {
  const { payment, invoice, coupon, price } = bill;
  const amounts: Record<typeof wanted, { curr?: Amount | undefined; est?: Amount | undefined } | undefined> = {
    payment,
    invoice,
    coupon: { curr: coupon },
    price: { curr: price },
  };
  const { curr, est } = amounts[wanted] ?? {};
  return { name, period, curr: bill.noData ? undefined : curr?.total, est: est?.total };
}

interface Narrowed {
  groupBy?: string | undefined;
  filters: readonly unknown[];
  tag?: object | undefined;
}

/** A tag or value that the bills write otherwise must not pass for something that cost nothing. */
export const nothingFound = ({ groupBy, filters: kept, tag }: Narrowed, names: readonly string[]): object =>
  (kept.length > 0 || tag || groupBy?.includes('::')) && names.every(name => name === VTAG_UNASSIGNED_SENTINEL)
    ? { nothingFound: 'No costs carry this tag or pass these filters: qan_bill_dims lists how the bills write them' }
    : {};

export interface Frame {
  granularity: Granularity;
  timePeriod: TimePeriod;
}

/** The days of a period whose ends may be months. A model may end any month on the 31st. */
export function daysOf(start: string, end: string): TimePeriod {
  const last = monthEnd(end);
  const days = {
    start: start.length === 7 ? `${start}-01` : start,
    end: end.length === 7 || end > last ? last : end,
  };
  if (days.end < days.start) throw new Error('The period ends before it begins');
  return days;
}

const MOST_DAYS = 100;

/** What the engine is asked for a period, and for the month or day before it. */
export function framesOf(start: string, end: string, wanted?: Granularity): Frame[] {
  const days = daysOf(start, end);
  if (wanted === 'monthly' && !isWholeMonths(days.start, days.end)) {
    throw new Error('Monthly bills are of whole months: leave out granularity, or ask for "daily"');
  }
  const [first, ...others] = wanted === 'daily' ? [{ granularity: wanted, ...days }] : segments(days.start, days.end);
  const before = first!.granularity === 'monthly' ? monthBefore(first!.start) : addDays(first!.start, -1);
  const frames = [{ ...first!, start: before }, ...others].map(({ granularity: of, ...timePeriod }) => ({
    granularity: of,
    timePeriod,
  }));
  if (periodsOf(frames).length > MOST_DAYS) throw new Error('These are too many days at once: ask for months');
  return frames;
}

/** The months and days of these frames. */
export const periodsOf = (frames: readonly Frame[]): string[] =>
  frames.flatMap(({ granularity: of, timePeriod }) => bucketsOf(timePeriod, of));

/** The answers for all parts of a period, in order of time. */
export const readFrames = async <Entry>(
  frames: readonly Frame[],
  read: (frame: Frame) => Promise<List<Entry> | undefined>,
): Promise<Entry[]> => (await Promise.all(frames.map(read))).flatMap(entries => entries ?? []);
