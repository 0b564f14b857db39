import type { VTagMoney } from './billRecords.ts';
import { providerHas } from './providerFeatures.ts';

type AccountPart = Partial<Pick<VTagMoney, 'payment' | 'invoice'>> & { isPreviousCut?: boolean };

/**
 * Whether there was a bill in the period before, as what belongs to this one tells. Credits may pay all of one, but where
 * nothing was invoiced either, there was none.
 */
export const hadBill = (parts: readonly AccountPart[]): boolean =>
  parts.some(({ payment, invoice }) => payment?.prev?.total || invoice?.prev?.total);

/**
 * The accounts that have cost something in a month and nothing in the one before, by `idOf`: they have begun since, or nobody has
 * entered that bill; or of which only a part of it is known. All that they cost, or most, would pass for a rise.
 */
export function firstBilled<Part extends AccountPart>(
  parts: readonly Part[],
  idOf: (part: Part) => string,
): ReadonlySet<string> {
  // An organisation may bear several parts of one.
  const accounts = [...Map.groupBy(parts, idOf)].filter(
    ([, own]) =>
      own.some(({ payment, invoice }) => payment?.curr?.total || invoice?.curr?.total) &&
      (!hadBill(own) || own.some(({ isPreviousCut }) => isPreviousCut)),
  );
  return new Set(accounts.map(([id]) => id));
}

type ListedAccount = AccountPart & { id?: string; accountId?: string; type?: string; accountType?: string };

/**
 * Whether a month has a bill that people bring, and the one before has none of that account: it is missing there or the first, and
 * the sum of all would seem to rise by it.
 */
export function followsGap(accounts: readonly ListedAccount[] | null | undefined): boolean {
  const brought = (accounts ?? []).filter(({ type, accountType = type }) => providerHas('unsynced', accountType));
  return firstBilled(brought, ({ id = '', accountId = id }) => accountId).size > 0;
}
