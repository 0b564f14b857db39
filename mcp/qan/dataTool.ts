import { z } from 'zod';
import type { Granularity, List, TimePeriod } from '#common/billRecords.ts';
import { isWholeMonths, monthEnd } from '#common/period.ts';
import { segments } from '#common/segments.ts';
import { LEAST_COMPARED } from './amounts.ts';
import type { EngineClient } from './engineClient.ts';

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
const id = z.string().regex(/^(?!\.{1,2}$)[^/\\?#%\s]+$/, 'Not an id');
export const accountId = id.describe(
  'Id of a cloud account, from qan_accounts. One that only the bill of a shared organisation names is a colleague’s: nothing else can be read of it, which does not mean that it is gone',
);
export const anyId = id;
export const accessId = z
  .string()
  .optional()
  .describe('Of a shared account or organisation: the accessId of its entry');
const DATE = /^\d{4}-(?:0[1-9]|1[0-2])(?:-[0-3]\d)?$/;
export const period = {
  start: z.string().regex(DATE).describe('First month (YYYY-MM) or day (YYYY-MM-DD)'),
  end: z.string().regex(DATE).describe('Last month or day; it belongs to the period'),
};
export const filters = z
  .array(z.object({ key: z.string(), values: z.array(z.string()) }))
  .default([])
  .describe(
    'Keep only these values of a dimension, by the keys that qan_bill_dims lists, for instance {"key": "service", "values": ["Amazon EC2"]}; of a virtual tag by "vtag::KEY"',
  );
export const tagFilter = z
  .object({ key: z.string(), values: z.array(z.string()) })
  .optional()
  .describe('Keep only these values of a cloud tag');
/** What passes filters may be new, or nothing, while there are bills. */
export const isFiltered = (asked: { filters?: readonly unknown[]; tag?: object | undefined }): boolean =>
  !!asked.filters?.length || !!asked.tag;
export const top = z
  .number()
  .int()
  .min(1)
  .max(200)
  .default(20)
  .describe(
    'How many of the largest entries to list, beside those that were as large the period before and some that have changed most; fewer when there are many periods, which all list the same ones. The others are added up: 200 finds all of a kind, such as the databases, and is needed to compare two answers, where one would add up what the other lists',
  );
export const currency = z
  .string()
  .default('')
  .describe('Currency code to convert to, by the rate of each month; empty: the own currency');
/** What is asked of one account. */
export const periodInAccount = { accountId, ...period, filters, tag: tagFilter, currency, top, accessId };
/** Where several accounts come together: what the user's pages show, unless another is asked for. */
export const reportingCurrency = (asked: string): string => asked || process.env['QAN_CURRENCY'] || 'USD';

export const granularity = z
  .enum(['monthly', 'daily'])
  .optional()
  .describe(
    'One entry for each month or day; absent: for each whole month of the period, and each day outside of them',
  );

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

/** What the engine is asked for a period: days for daily bills, months for monthly ones. */
export function framesOf(start: string, end: string, wanted?: Granularity): Frame[] {
  const days = daysOf(start, end);
  if (wanted === 'daily') return [{ granularity: wanted, timePeriod: days }];
  if (wanted && !isWholeMonths(days.start, days.end)) {
    throw new Error('Monthly bills are of whole months: leave out granularity, or ask for "daily"');
  }
  return segments(days.start, days.end).map(({ granularity, ...timePeriod }) => ({ granularity, timePeriod }));
}

/** The answers for all parts of a period, in order of time. */
export const readFrames = async <Entry>(
  frames: readonly Frame[],
  read: (frame: Frame) => Promise<List<Entry> | undefined>,
): Promise<Entry[]> => (await Promise.all(frames.map(read))).flatMap(entries => entries ?? []);

/**
 * How many entries are listed. A single month or day stands beside another answer when years are compared: what only one of them
 * names would pass for new, or ended.
 */
export function topOf(wanted: number, [frame, ...others]: readonly Frame[]): number {
  const isSingle = others.length === 0 && frame?.timePeriod.start === frame?.timePeriod.end;
  return isSingle ? Math.max(wanted, LEAST_COMPARED) : wanted;
}
