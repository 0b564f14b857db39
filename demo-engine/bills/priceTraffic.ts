import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { AccountRecord } from '../records.ts';
import { sql } from '../sql.ts';

/** Each for the months from that of its first day to that of its last. Cloudflare's include some traffic for a monthly fee. */
type Prices = {
  start: string;
  end: string;
  price?: number;
  cdnPriceUSD?: number;
  cdnBaseUsageGB?: number;
  cdnBaseAmount?: number;
}[];

/** What an item has to be for a CDN's prices to count. Stored data is measured in GB, too. */
export const isTraffic = sql`charge_code = 'traffic'`;

/** Whether a Cloudflare account is billed for its traffic alone, at agreed prices. */
export const hasContract = ({ type, ext }: Pick<AccountRecord, 'type' | 'ext'>): boolean =>
  type === 'Cloudflare' && ext?.['billingMode'] !== 'official';

/**
 * Charges a CDN account's traffic at the prices that were agreed, and without one as the provider does. Locked months keep
 * theirs: a new price covers all months until somebody narrows it.
 */
export async function priceTraffic(queries: Queries, account: number, record: AccountRecord): Promise<void> {
  const { type, ext, locked, billLockMonthly } = record;
  const agreed = ext?.[type === 'Cloudflare' ? 'price' : 'cdnPriceCNY'];
  if (!Array.isArray(agreed) || locked) return;
  const prices = agreed as Prices;
  const list = (pick: (price: Prices[number]) => number | undefined) => prices.map(price => pick(price) ?? 0);
  // Cloudflare's own bills hold other products, too. What a source has billed stays until it is synced again from the other.
  const official =
    type === 'Cloudflare'
      ? sql`exists (select from charges as others join items on id = item
          where others.account = ${account} and others.day = charges.day and not ${isTraffic})`
      : sql`false`;
  await queries.rows(sql`
    with traffic as (
      select charges.day, item, charges.quantity::numeric as used, round(charges.price * (1 - discount))::numeric as listed,
        -- What a charge bears of the month's fee, and gets of the traffic in it.
        charges.quantity::numeric / sum(charges.quantity::numeric) over (partition by charges.day)
          / extract(day from date_trunc('month', charges.day::timestamp) + interval '1 month - 1 day') as part,
        ${official} as official
      from charges join items on id = item
      where charges.account = ${account} and ${isTraffic}
        and to_char(charges.day, 'YYYY-MM') <> all(${billLockMonthly ?? []}::text[])
    ), running as (
      select day, item, fee * sum(part) over days as flat,
        agreed * greatest(sum(used) over days - included * sum(part) over days, 0) as beyond, sum(listed) over days as listed,
        row_number() over days as place, date_trunc('month', day::timestamp) as month, official
      from traffic
      left join lateral (
        -- Where two cover a day, the one that was added later holds.
        select agreed::numeric, included::numeric, fee::numeric
        from unnest(${prices.map(({ start }) => start)}::date[],
          ${prices.map(({ end }) => lastDayOf(end.slice(0, 7)))}::date[],
          ${list(({ price, cdnPriceUSD }) => price ?? cdnPriceUSD)}::float8[],
          ${list(({ cdnBaseUsageGB }) => cdnBaseUsageGB)}::float8[],
          ${list(({ cdnBaseAmount }) => cdnBaseAmount)}::float8[])
          with ordinality as prices (first, last, agreed, included, fee, place)
        where day between first and last order by place desc limit 1
      ) as prices on not official
      where official or ${type !== 'Cloudflare' || hasContract(record)}
      window days as (partition by date_trunc('month', day::timestamp), official order by day, item)
    ), charged as (
      -- No day gives money back: what quiet days leave of the included traffic, busy ones before them needn't pay for.
      select *, coalesce(100 * (flat + min(beyond) over later), listed) as upto from running
      window later as (
        partition by month, official order by place rows between current row and unbounded following)
    ), rounded as (
      select day, item, round(upto) - lag(round(upto), 1, 0) over (partition by month, official order by place) as cents
      from charged
    )
    update charges set invoice = cents
    from rounded where account = ${account} and charges.day = rounded.day and charges.item = rounded.item`);
}
