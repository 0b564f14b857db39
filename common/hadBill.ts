import type { VTagMoney } from './billRecords.ts';

/**
 * Whether there was a bill in the period before, as what belongs to this one tells. Credits may pay all of one, but where
 * nothing was invoiced either, there was none.
 */
export const hadBill = (parts: readonly Partial<Pick<VTagMoney, 'payment' | 'invoice'>>[]): boolean =>
  parts.some(({ payment, invoice }) => payment?.prev?.total || invoice?.prev?.total);
