import type { ABill, BillGroup, List, PBill, UBill, VTagMoney } from './billRecords.ts';
import { type BillRow, lastPostedDay } from './estimates.ts';
import { acctKey, sumMoney, zeroAmount } from './mergeBills.ts';

/**
 * The engine compares a month that isn't over with the whole of the one before. Here the same days of it take that place,
 * account by account, since providers post at their own pace. What can't tell of days shows no change.
 */

type Posted = ReadonlyMap<string, string | undefined>;
type Dated = { timestamp: string };

function against<Part extends VTagMoney>(part: Part, before: Partial<VTagMoney>): Part {
  const { payment, invoice } = before;
  return {
    ...part,
    payment: { ...part.payment, prev: payment?.curr ?? zeroAmount() },
    invoice: { ...part.invoice, prev: invoice?.curr ?? zeroAmount() },
  };
}

const groupId = ({ groupKey, unitId = '' }: BillGroup) => `${groupKey?.key || groupKey?.desc}|${unitId}`;

/** `before`: its days; undefined where there are none to compare with. */
function withGroups<Bill extends VTagMoney & { groups?: List<BillGroup> }>(bill: Bill, before?: readonly Bill[]): Bill {
  const known =
    before &&
    Map.groupBy(
      before.flatMap(({ groups }) => groups ?? []),
      groupId,
    );
  const groups = bill.groups?.map(group => against(group, known ? sumMoney(known.get(groupId(group)) ?? []) : group));
  return { ...against(bill, before ? sumMoney(before) : bill), ...(groups && { groups }) };
}

/** `posted`: the last day for which there are costs. */
const sameDays = <Day extends Dated>(before: readonly Day[], posted: string | undefined): Day[] | undefined =>
  posted ? before.filter(({ timestamp }) => timestamp.slice(8, 10) <= posted.slice(8, 10)) : undefined;

const postedOf = <Row extends BillRow>(rows: readonly Row[], idOf: (row: Row) => string, now: string): Posted =>
  new Map(Array.from(Map.groupBy(rows, idOf), ([id, days]) => [id, lastPostedDay(days, now)]));

/** `days`: of the bill's month, `before`: of the one before. */
export function compareAccountDays(bill: ABill, days: readonly ABill[], before: readonly ABill[], now: string): ABill {
  return withGroups(bill, sameDays(before, lastPostedDay(days, now)));
}

/** The bill's own total stays compared with the whole month, since not every account in it has days. */
export function compareAllAccountsDays(
  bill: PBill,
  days: readonly PBill[],
  before: readonly PBill[],
  now: string,
): PBill {
  const accountsOf = (bills: readonly PBill[]) =>
    bills.flatMap(({ timestamp, vIzoze }) => (vIzoze ?? []).map(account => ({ ...account, timestamp })));
  const posted = postedOf(accountsOf(days), ({ id }) => id, now);
  const earlier = Map.groupBy(accountsOf(before), ({ id }) => id);
  return {
    ...bill,
    vIzoze: (bill.vIzoze ?? []).map(account =>
      withGroups(account, sameDays(earlier.get(account.id) ?? [], posted.get(account.id))),
    ),
    ...(bill.byVTag && {
      byVTag: bill.byVTag.map(value => ({
        ...against(value, value),
        byAccount: (value.byAccount ?? []).map(account => against(account, account)),
      })),
    }),
  };
}

/** The same for an organisation or a cost centre. */
export function compareAllocatedDays(
  bill: UBill,
  days: readonly UBill[],
  before: readonly UBill[],
  now: string,
): UBill {
  const accounts = days.flatMap(({ timestamp, billByAccount }) =>
    (billByAccount ?? []).map(account => ({ ...account, timestamp })),
  );
  return compareNode(
    bill,
    before,
    postedOf(accounts, ({ accountId }) => accountId, now),
  );
}

function compareNode(node: UBill, before: readonly UBill[], posted: Posted): UBill {
  const earlier = Map.groupBy(
    before.flatMap(({ timestamp, billByAccount }) => (billByAccount ?? []).map(each => ({ ...each, timestamp }))),
    acctKey,
  );
  const billByAccount = node.billByAccount?.map(account =>
    withGroups(account, sameDays(earlier.get(acctKey(account)) ?? [], posted.get(account.accountId))),
  );
  const earlierUnits = Map.groupBy(
    before.flatMap(({ timestamp, children: others }) => (others ?? []).map(each => ({ ...each, timestamp }))),
    ({ id }) => id,
  );
  const children = node.children?.map(child => {
    const compared = compareNode(child, earlierUnits.get(child.id) ?? [], posted);
    const { payment, invoice } = sumMoney(compared.billByAccount ?? []);
    const change = { payment: { curr: payment.prev }, invoice: { curr: invoice.prev } };
    return against(compared, compared.billByAccount ? (change as Partial<VTagMoney>) : compared);
  });
  return { ...node, ...(billByAccount && { billByAccount }), ...(children && { children }) };
}
