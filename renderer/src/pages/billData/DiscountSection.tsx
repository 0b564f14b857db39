import type { ProvAccount } from '#common/accountRecords.ts';
import { DiscountTable } from './discount/DiscountTable.tsx';

/** The discounts that the engine takes off the account's payable amounts. */
export function DiscountSection({ account }: { account: ProvAccount }) {
  return <DiscountTable account={account} />;
}
