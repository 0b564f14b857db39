import { allocatedServices } from '#common/allocatedServices.ts';
import type { Metric, UBill } from '#common/billRecords.ts';
import { childUnits } from '#common/childUnits.ts';
import { accountNames } from '#common/distinctNames.ts';
import { firstBilled } from '#common/hadBill.ts';
import { sharedInPart } from '#common/mergeBills.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import {
  analysisPrompt,
  billsToCome,
  type BriefStatus,
  hasBill,
  isOfWholeMonths,
  listedBy,
  topFive,
  totalsOf,
} from '#page/billParts/aggregate/analysisPrompt.ts';
import { unitNames } from './allocatedLabels.ts';

/** What the agent is asked when a user wants the brief of an organisation analysed. */
export function buildDbillAnalysisPrompt(
  context: ViewContext,
  bill: UBill,
  metric: Metric,
  status: BriefStatus,
): string {
  const { curr } = bill[metric];
  const accounts = bill.billByAccount ?? [];
  const names = accountNames(accounts);
  const first = isOfWholeMonths(context) ? firstBilled(accounts, ({ accountId }) => accountId) : [];
  const lackingBefore = Array.from(first, id => names.get(id)!);
  const unbilled = billsToCome(accounts, ({ accountId }) => names.get(accountId)!);
  const toCome = [...new Set([...(status.toCome ?? []), ...unbilled])];
  const { listed, note } = listedBy(bill, metric);
  const billed = accounts.filter(hasBill);
  const units = childUnits(bill);
  const unitsNamed = unitNames(units);
  // Under the name of the whole, its smaller part would pass for the total.
  const ownPart = units.length > 1 ? ', without the cost centers below it' : '';
  const sharedParts = sharedInPart([bill]);
  return analysisPrompt(context, {
    snapshot: 'DBILL allocation',
    readAt: status.readAt,
    evidence: {
      basis: {
        metric: `allocated ${metric}`,
        period: context.period,
        partial: status.partial,
        granularity: bill.granularity,
        currency: context.currency,
        ruleset: context.ruleset,
        // Bills of days don't name them.
        ...(!isOfWholeMonths(context) && {
          notCovered:
            'Accounts that are billed by the month, if there are any: their costs of single days are in no total',
        }),
        // Of a new organisation it would wait for bills.
        ...(accounts.length === 0 && {
          nothingAllocated:
            'Nothing of any account is allocated here. Unless the period has only begun, no bill will change that: accounts are added and allocated under "Cost Allocation"',
        }),
        // The page says so, too.
        ...(sharedParts.length > 0 && {
          onlyPartShared: `Colleagues share only a part of these accounts, so that the totals lack the rest: ${sharedParts.join(', ')}`,
        }),
        limits: 'Top cost centers, accounts and services: 5 each.',
        ...note,
      },
      totals: {
        ...totalsOf(bill, metric, { ...status, lackingBefore, toCome }),
        onDemand: curr.onDemand,
        subscription: curr.subscription,
      },
      topCostCenters: topFive(
        units.filter(hasBill).map(({ id, [listed]: cost }) => ({
          key: id,
          name: unitsNamed.get(id)! + (id === bill.id ? ownPart : ''),
          amount: cost.curr.total,
        })),
      ),
      // An account may reach the organisation on several ways.
      topAccounts: topFive(
        billed.map(({ accountId, [listed]: cost }) => ({
          key: accountId,
          name: names.get(accountId)!,
          amount: cost.curr.total,
        })),
      ),
      topServices: topFive(
        allocatedServices(billed).map(({ service, bill: { [listed]: cost } }) => ({
          key: service ?? '',
          name: service ?? 'Allocated by tag or resource, services unknown',
          amount: cost.curr.total,
        })),
      ),
    },
    billedIn: (bill.billByCurrency ?? []).map(({ currency }) => currency),
    findings: 'with amounts',
    caution:
      'Accounts and services are given with the part that is allocated here, not with all that they cost. Allocated cost depends on the named ruleset, whose rules may differ between months, and on the tags by which accounts may be allocated, which may have been put on since: a change may only have moved costs. These totals alone do not prove a pricing change, an anomaly or a coverage problem.',
  });
}
