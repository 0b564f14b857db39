import type { VTagMoney } from './billRecords.ts';
import { isAwaited } from './estimates.ts';
import { providerHas } from './providerFeatures.ts';

interface FollowingPart {
  isPreviousCut?: boolean | undefined;
  isPreviousBegun?: boolean | undefined;
}

type AccountPart = Partial<Pick<VTagMoney, 'payment' | 'invoice'>> & FollowingPart;

/**
 * Whether there was a bill in the period before, as what belongs to this one tells. Credits may pay all of one, but where
 * nothing was invoiced either, there was none.
 */
export const hadBill = (parts: readonly AccountPart[]): boolean =>
  parts.some(({ payment, invoice }) => payment?.prev?.total || invoice?.prev?.total);

/** Whether only a part of the month before is known, which is no measure for this one. */
export const followsPart = ({ isPreviousCut, isPreviousBegun }: FollowingPart): boolean =>
  !!isPreviousCut || !!isPreviousBegun;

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
      (!hadBill(own) || own.some(followsPart)),
  );
  return new Set(accounts.map(([id]) => id));
}

type ListedAccount = AccountPart & {
  id?: string;
  accountId?: string;
  type?: string;
  accountType?: string;
  noData?: boolean;
};

/**
 * Whether a month has an account's bill and the one before has none, so that the sum of all would seem to rise by it: of accounts
 * whose bills people bring also the first, of others one that was awaited in the month `before`, as while their sync had stopped,
 * or of which only a part is known.
 */
export function followsGap(
  accounts: readonly ListedAccount[] | null | undefined,
  before?: readonly ListedAccount[] | null,
): boolean {
  const idOf = ({ id = '', accountId = id }: ListedAccount) => accountId;
  const awaited = new Set(before?.filter(account => account.noData && isAwaited(account)).map(idOf));
  const returned = (accounts ?? []).filter(
    account =>
      awaited.has(idOf(account)) ||
      followsPart(account) ||
      providerHas('unsynced', account.accountType ?? account.type),
  );
  return firstBilled(returned, idOf).size > 0;
}
