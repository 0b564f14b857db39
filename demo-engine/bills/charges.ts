import type { Granularity } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { every, sql, type Sql, verbatim } from '../sql.ts';

/** Sums in cents of the account's currency. */
export type ChargeSum = {
  /** A day or a month. */
  bucket: string;
  slot: number;
  price: number;
  invoice: number;
  coupon: number;
  quantity: number;
  resources: number;
  charges: number;
  /** Somebody has entered what it costs. */
  overridden: boolean;
  /** Of a month: what the next one is compared with. */
  compared?: { price: number; invoice: number; coupon: number; quantity: number };
  /** Of a day: it belongs to what the next month is compared with. */
  isCompared?: boolean;
};

export type Slotted = { id: number; mrn: string; leads: boolean };

export type Span = {
  accounts: readonly number[];
  /** First and last day. */
  start: string;
  end: string;
  by: Granularity;
  /** Reads what a locked month keeps of an account, in place of the charges as they are now. */
  locked?: { rulesetId: string; month: string; entry: number } | undefined;
  /** Reads what it would cost if nobody had entered amounts. */
  withoutOverrides?: boolean | undefined;
};

/**
 * Sums the charges of some items over a span, by bucket and by the slot that the caller gave each item. A resource counts
 * once in a bucket.
 */
export async function sumCharges(
  queries: Queries,
  span: Span,
  items: readonly Slotted[],
  slots: readonly number[],
): Promise<ChargeSum[]> {
  if (items.length === 0 || span.start > span.end) return [];
  // Only the line that leads a resource names it, so that counting the names counts the resources.
  const numbers = new Map(items.map((item, index) => [item.mrn, index]));
  const resources = items.map(item => (item.leads ? numbers.get(item.mrn)! : null));
  const chosen = sql`
    unnest(${items.map(item => item.id)}::int[], ${slots}::int[], ${resources}::int[]) as chosen (item, slot, resource)`;
  const days = sql`account = any(${span.accounts}) and day between ${span.start} and ${span.end}`;
  const { locked, withoutOverrides } = span;
  const charges = locked ? sql`locked_charges` : sql`billed_charges`;
  const wanted = every([
    days,
    ...(locked ? [sql`ruleset_id = ${locked.rulesetId} and month = ${locked.month} and entry = ${locked.entry}`] : []),
    ...(withoutOverrides ? [sql`not overridden`] : []),
  ]);
  // A month that still runs is compared with the days it has had itself.
  const isCompared = (until: Sql) => sql`coalesce((day + interval '1 month')::date <= ${until}, true)`;
  if (span.by === 'daily') {
    return queries.rows(sql`
      select day as bucket, slot, sum(price) as price, sum(invoice) as invoice, sum(coupon) as coupon,
        sum(quantity) as quantity, count(distinct resource) as resources, count(quantity) as charges,
        bool_or(overridden) as overridden, ${isCompared(sql`min(until)`)} as "isCompared"
      from ${charges} left join postings using (account) join ${chosen} using (item) where ${wanted} group by day, slot`);
  }
  const compared = (amount: string) => sql`coalesce(sum(${verbatim(amount)}) filter (where compared), 0)`;
  // The days of an item come together first, so that its resource counts once and the join is short.
  const sums = await queries.rows<ChargeSum>(sql`
    select bucket, slot, sum(price)::float8 as price, sum(invoice)::float8 as invoice, sum(coupon)::float8 as coupon,
      sum(quantity) as quantity, count(distinct resource) as resources, sum(charges)::float8 as charges, bool_or(overridden) as overridden,
      json_build_object('price', ${compared('price')}, 'invoice', ${compared('invoice')},
        'coupon', ${compared('coupon')}, 'quantity', ${compared('quantity')}) as compared
    from (
      select date_trunc('month', day::timestamp)::date as bucket, item,
        ${isCompared(sql`until`)} as compared, sum(price) as price, sum(invoice) as invoice, sum(coupon) as coupon,
        sum(quantity) as quantity, count(quantity) as charges, bool_or(overridden) as overridden
      from ${charges} left join postings using (account) where ${wanted} group by 1, 2, 3
    ) as items join ${chosen} using (item) group by bucket, slot`);
  for (const sum of sums) sum.bucket = sum.bucket.slice(0, 7);
  return sums;
}
