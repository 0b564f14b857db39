import type { AccountExtension, ProvAccount } from '#common/accountRecords.ts';
import { stillThere } from '#page/api/changeStored.ts';
import { isSame } from '#page/api/isSame.ts';

/** What the CDN prices of one provider's accounts look like. */
export interface CdnVariant {
  provider: 'BaishanCloud' | 'Cloudflare';
  /** The account's setting that holds them. */
  extKey: string;
  currency: string;
  /** A fee that includes some traffic comes with each price. */
  hasBasePlan: boolean;
}

const VARIANTS: readonly CdnVariant[] = [
  { provider: 'BaishanCloud', extKey: 'cdnPriceCNY', currency: 'CNY', hasBasePlan: false },
  { provider: 'Cloudflare', extKey: 'price', currency: 'USD', hasBasePlan: true },
];

/** The price of traffic for a range of months, each stored as its first day. */
export interface CdnPriceRow {
  start: string;
  end: string;
  price: number;
  cdnBaseUsageGB?: number | undefined;
  cdnBaseAmount?: number | undefined;
}

/** Some engines leave out a 0: a base plan may include all traffic. */
type StoredPrice = Omit<CdnPriceRow, 'price'> & { price?: number; cdnPriceUSD?: number };

export const cdnVariant = (accountType: string): CdnVariant | undefined =>
  VARIANTS.find(({ provider }) => provider === accountType);

export function readCdnRows({ ext }: Pick<ProvAccount, 'ext'>, { extKey, hasBasePlan }: CdnVariant): CdnPriceRow[] {
  const stored = ext?.[extKey];
  if (!Array.isArray(stored)) return [];
  return (stored as StoredPrice[]).map(({ start, end, price = 0, cdnPriceUSD = 0, cdnBaseUsageGB, cdnBaseAmount }) =>
    hasBasePlan ? { start, end, price: cdnPriceUSD, cdnBaseUsageGB, cdnBaseAmount } : { start, end, price },
  );
}

/** The setting alone, with all prices: the engine keeps the account's other settings. */
export function buildCdnExt({ extKey, hasBasePlan }: CdnVariant, rows: readonly CdnPriceRow[]): AccountExtension {
  return {
    [extKey]: rows.map(({ start, end, price, cdnBaseUsageGB = 0, cdnBaseAmount = 0 }) =>
      hasBasePlan ? { start, end, cdnPriceUSD: price, cdnBaseUsageGB, cdnBaseAmount } : { start, end, price },
    ),
  };
}

/** Puts a price in another's place: without `before` it is added, without `after` the other one goes. */
export type SaveCdnRow = (before: CdnPriceRow | undefined, after: CdnPriceRow | undefined) => Promise<unknown>;

/** Prices have no ids, and their places change: one is found again by what it says. */
export function replacedRow(rows: readonly CdnPriceRow[], ...[before, after]: Parameters<SaveCdnRow>): CdnPriceRow[] {
  const added = after ? [after] : [];
  if (!before) return [...rows, ...added];
  const known = stillThere(rows.find(row => isSame(row, before)));
  return rows.toSpliced(rows.indexOf(known), 1, ...added);
}

export const monthToStored = (month: string): string => (/^\d{4}-\d{2}$/.test(month) ? `${month}-01` : month);

export const storedToMonth = (stored: string | null | undefined): string => (stored ?? '').slice(0, 7);
