/*
 * Reads and changes the discounts of one account through the engine call helpers, without keeping
 * a state. The methods for existing discounts need the id that `listDiscount` returns.
 */
import { pathTo } from '#common/pathTo.ts';
import type { List } from '#common/billRecords.ts';
import { put, read, remove, withQuery, write } from './engineCalls.ts';

/** First and last day, YYYY-MM-DD. */
interface DiscountDuration {
  start: string;
  end: string;
}

/** What is left of a price: 0.85 takes 15 % off. */
interface DiscountDetail {
  /**
   * A factor, not a percentage: a price of 200 at 0.85 comes to 170.
   */
  discount: number;
}

export interface Discount {
  id: string;
  accountId: string;
  type: string;
  /** The engine's own description of the type. */
  desc?: string;
  enabled: boolean;
  duration: DiscountDuration;
  detail: DiscountDetail;
}

export interface DiscountType {
  type: string;
  desc?: string;
  descCN?: string;
}

const discounts = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}/discount`;

export const DiscountService = {
  // Asks by account type, not by id, so it works without an account.
  listDiscountTypes: (accountType: string) =>
    read<{ discountTypeList?: List<DiscountType> }>(withQuery('/v1/qan/prov/discount/types', { accountType })),
  listDiscount: (accountId: string) => read<{ discountList?: List<Discount> }>(discounts(accountId)),
  addDiscount: (accountId: string, req: Pick<Discount, 'type' | 'enabled' | 'duration' | 'detail'>) =>
    put(discounts(accountId), req),
  // The id travels in the body here, not in the path. Type and `enabled` can't be sent: switching
  // goes through `enableDiscount` and `disableDiscount`.
  updateDiscount: (accountId: string, req: Pick<Discount, 'id' | 'duration' | 'detail'>) =>
    write(discounts(accountId), req),
  removeDiscount: (accountId: string, discountId: string) => remove(pathTo`${discounts(accountId)}/${discountId}`),
  enableDiscount: (accountId: string, discountId: string) =>
    write(pathTo`${discounts(accountId)}/${discountId}/enable`),
  disableDiscount: (accountId: string, discountId: string) =>
    write(pathTo`${discounts(accountId)}/${discountId}/disable`),
};
