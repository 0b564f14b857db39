import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { AccountRecord } from '../records.ts';
import { sql } from '../sql.ts';
import { takeOff } from './takeOff.ts';

/** Each for the months from that of its first day to that of its last. */
type Prices = { start: string; end: string; price: number }[];

/** Has a CDN account's traffic cost what was agreed for its month. Without a price it costs what the provider charges. */
export async function priceTraffic(queries: Queries, account: number, ext: AccountRecord['ext']): Promise<void> {
  const stored = ext?.['cdnPriceCNY'];
  if (!Array.isArray(stored) || stored.length === 0) return;
  const prices = stored as Prices;
  const exact = sql`
    select day, item, sum(invoice - coupon) - 100 * sum(quantity)::numeric * agreed.price::numeric as cents
    from charges
    cross join lateral (
      -- Where two cover a day, the one that was added later holds.
      select price from unnest(${prices.map(({ start }) => start)}::date[],
        ${prices.map(({ end }) => lastDayOf(end.slice(0, 7)))}::date[],
        ${prices.map(({ price }) => price)}::float8[]) with ordinality as prices (first, last, price, place)
      where day between first and last order by place desc limit 1
    ) as agreed
    where account = ${account} and item in (select id from items where items.account = ${account} and unit = 'GB')
    group by day, item, agreed.price`;
  await takeOff(queries, account, exact);
}
