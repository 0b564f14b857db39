import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { AccountRecord } from '../records.ts';
import { sql } from '../sql.ts';

/** Each for the months from that of its first day to that of its last. */
type Prices = { start: string; end: string; price: number }[];

/**
 * Charges a CDN account's traffic at the prices that were agreed, and without one as the provider does. Locked months keep
 * theirs: a new price covers all months until somebody narrows it.
 */
export async function priceTraffic(
  queries: Queries,
  account: number,
  { ext, locked, billLockMonthly }: AccountRecord,
): Promise<void> {
  const agreed = ext?.['cdnPriceCNY'];
  if (!Array.isArray(agreed) || locked) return;
  const prices = agreed as Prices;
  await queries.rows(sql`
    with exact as (
      select charges.day, item, coalesce(100 * charges.quantity::numeric * (
        -- Where two cover a day, the one that was added later holds.
        select agreed::numeric from unnest(${prices.map(({ start }) => start)}::date[],
          ${prices.map(({ end }) => lastDayOf(end.slice(0, 7)))}::date[],
          ${prices.map(({ price }) => price)}::float8[]) with ordinality as prices (first, last, agreed, place)
        where charges.day between first and last order by place desc limit 1
      ), round(charges.price * (1 - discount))::numeric) as cents
      from charges join items on id = item
      where charges.account = ${account} and unit = 'GB'
        and to_char(charges.day, 'YYYY-MM') <> all(${billLockMonthly ?? []}::text[])
    ), running as (
      select *, sum(cents) over (partition by date_trunc('month', day::timestamp) order by day, item) as upto from exact
    )
    update charges set invoice = round(upto) - round(upto - cents)
    from running where account = ${account} and charges.day = running.day and charges.item = running.item`);
}
