import type { UBill } from './billRecords.ts';
import { sumMoney } from './mergeBills.ts';

const found = new WeakMap<UBill, readonly UBill[]>();

/**
 * Who bears a bill: the cost centres right below its own, and last this one with what it bears itself. Charts over time ask
 * for those of each bill several times.
 */
export function childUnits(bill: UBill): readonly UBill[] {
  let units = found.get(bill);
  if (!units) found.set(bill, (units = findChildUnits(bill)));
  return units;
}

/** The engine may list the cost centre itself and the root among those below. */
function findChildUnits(bill: UBill): UBill[] {
  const below = (bill.children ?? []).filter(
    ({ id, shortName, fullName }) => id !== bill.id && shortName !== '/' && fullName !== '/',
  );
  const billByAccount = (bill.billByAccount ?? []).flatMap(account => {
    const groups = (account.groups ?? []).filter(({ unitId }) => unitId === bill.id);
    return groups.length > 0 ? [{ ...account, ...sumMoney(groups), groups }] : [];
  });
  if (billByAccount.length === 0) return below;
  return [...below, { ...bill, ...sumMoney(billByAccount), billByAccount, children: [] }];
}
