import type { QueryClient } from '@tanstack/react-query';
import type { TableQueryScope } from '#common/billRequests.ts';
import type { ChargeItem, ResourceBillSummary, UnitValue } from '#common/billRecords.ts';
import { addUnits } from '#common/aggregateUsage.ts';
import { discountRate } from '#common/money.ts';
import type { ResourceSummaryAnswer } from '#page/api/accountBillCalls.ts';
import { billTotals } from '#page/components/table/billTotals.ts';

type Totals = ReturnType<typeof billTotals>;

const STEP = 200;

const AMOUNTS: Record<string, (totals: Totals) => number> = {
  discount: ({ price, invoice }) => discountRate(price, invoice.curr),
  invoice: ({ invoice }) => invoice.curr,
  coupon: ({ coupon }) => coupon,
  payment: ({ payment }) => payment.curr,
};

export const chargeItemOf = ({ chargeItems }: ResourceBillSummary, code: string | undefined): ChargeItem | undefined =>
  chargeItems?.find(item => item.code === code);

/** The usage of all price lines of an item, and each of their prices once. */
export function quantitiesOf(item: ChargeItem | undefined) {
  const sums = { usageByUnit: [] as UnitValue[], runningPeriodByUnit: [] as UnitValue[] };
  const prices = new Map<string, UnitValue>();
  for (const { priceByUnit, usageByUnit, runningPeriodByUnit } of item?.elements ?? []) {
    addUnits(sums.usageByUnit, usageByUnit ?? []);
    addUnits(sums.runningPeriodByUnit, runningPeriodByUnit ?? []);
    for (const price of priceByUnit ?? []) prices.set(`${price.curr} ${price.unit}`, price);
  }
  return { ...sums, priceByUnit: [...prices.values()] };
}

/** What an engine's own search finds a resource by. */
const searched = ({ resourceId, alias, mrn, serviceName, regionName }: ResourceBillSummary) =>
  [resourceId, alias, mrn, serviceName, regionName].join('\n').toLowerCase();

/**
 * A page of the resources that were charged for an item, in the order of what it cost there. An engine that doesn't
 * know `chargeItemCode` answers with all resources in the order of their whole bills: then all are read once, kept under
 * `key`, and cut here.
 */
export async function resourcesOfItem(
  code: string | undefined,
  scope: TableQueryScope,
  list: (scope: TableQueryScope) => Promise<ResourceSummaryAnswer>,
  cache: QueryClient,
  key: readonly unknown[],
): Promise<ResourceSummaryAnswer> {
  const { paginator, sort, globalFilter, columnFilters } = scope;
  const filtered = columnFilters === undefined ? {} : { columnFilters };
  const queryKey = [...key, filtered];
  const isKnown = cache.getQueryState(queryKey)?.isInvalidated === false;
  let answer = isKnown ? cache.getQueryData<ResourceSummaryAnswer>(queryKey) : undefined;
  if (!answer) {
    const asked = await list(scope);
    // Where nothing else was charged, the order of the whole bills is that of the item.
    const asAsked = ({ chargeItems }: ResourceBillSummary) =>
      !!chargeItems?.length && chargeItems.every(item => item.code === code);
    if (!code || (asked.summaries ?? []).every(asAsked)) return asked;
    answer = await cache.fetchQuery<ResourceSummaryAnswer>({
      queryKey,
      queryFn: () => readAll(filtered, list),
      staleTime: Infinity,
    });
  }
  const { summaries } = answer;

  const text = globalFilter?.query.trim().toLowerCase() ?? '';
  const charged = (summaries ?? []).filter(row => chargeItemOf(row, code) && searched(row).includes(text));
  const amountIn = AMOUNTS[sort?.column ?? ''];
  if (amountIn) {
    const amount = (row: ResourceBillSummary) => amountIn(billTotals(chargeItemOf(row, code)?.bill));
    charged.sort((one, other) => (amount(one) - amount(other)) * (sort?.desc ? -1 : 1));
  }
  const start = (paginator.page - 1) * paginator.pageSize;
  return { ...answer, summaries: charged.slice(start, start + paginator.pageSize), total: charged.length };
}

/** One page after the other: a long list isn't asked for all at once. */
async function readAll(
  filtered: Pick<TableQueryScope, 'columnFilters'>,
  list: (scope: TableQueryScope) => Promise<ResourceSummaryAnswer>,
): Promise<ResourceSummaryAnswer> {
  const all: ResourceBillSummary[] = [];
  let answer: ResourceSummaryAnswer = {};
  do {
    answer = await list({ ...filtered, paginator: { page: all.length / STEP + 1, pageSize: STEP } });
    all.push(...(answer.summaries ?? []));
  } while (answer.summaries?.length === STEP && all.length < (answer.total ?? 0));
  return { ...answer, summaries: all };
}
