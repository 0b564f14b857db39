import type { Budget, BudgetAttributes, BudgetPeriod } from '#page/api/BudgetService.ts';
import type { AwaitedAccount } from '#page/billParts/slice/useAwaitsBills.ts';

export interface ActualPayment {
  /** The month or day that was billed. */
  date: string;
  /** Null where there is no bill. */
  amount: number | null;
  currency: string;
  invoiced?: number;
  /** Whose bills it is made of. */
  accounts: readonly AwaitedAccount[];
  /** Colleagues no longer share some of them. */
  isWithdrawn?: boolean;
}

// A period is made of whole months. Its bounds are midnights where it was made, and may be written in any time zone: half
// a month further in, everybody finds the month that was meant.
const monthAt = (time: string, days: number) =>
  new Date(Date.parse(time) + days * 86_400_000).toISOString().slice(0, 7);
/** YYYY-MM: a period's first month, mostly its only one. */
export const monthOf = ({ startDate }: Pick<BudgetPeriod, 'startDate'>) => monthAt(startDate, 14);
export const lastMonthOf = ({ endDate }: Pick<BudgetPeriod, 'endDate'>) => monthAt(endDate, -13);

/** A period's months as text: "2026-04", or of a quarter "2026-04 – 2026-06". */
export const monthsText = (period: BudgetPeriod): string =>
  [...new Set([monthOf(period), lastMonthOf(period)])].join(' – ');

/** Whether a day or month, such as "2026-04", falls into a period. */
export const holds = (period: BudgetPeriod, date: string) =>
  monthOf(period) <= date.slice(0, 7) && lastMonthOf(period) >= date.slice(0, 7);

export const findCurrentBudgetPeriod = (
  periods: readonly BudgetPeriod[] | null | undefined,
  today: string,
): BudgetPeriod | undefined => periods?.find(period => holds(period, today));

/** Undefined without any bill: a month that has none yet isn't one that cost nothing. */
export function sumPayments(payments: readonly ActualPayment[]): number | undefined {
  const amounts = payments.flatMap(({ amount }) => amount ?? []);
  return amounts.length ? amounts.reduce((sum, amount) => sum + amount, 0) : undefined;
}

/** What was used where nothing was spent: credits may have paid for it. */
export const usedUnpaid = (payments: readonly ActualPayment[]): number =>
  sumPayments(payments) === 0 ? payments.reduce((sum, { invoiced = 0 }) => sum + invoiced, 0) : 0;

/** Whether a budget counts only a part of a bill. */
export const isFiltered = ({ dimensions, tags }: BudgetAttributes): boolean => Boolean(dimensions?.length || tags?.key);

/** Whether a budget's filter lets no costs through: a tag or sub-account may be called otherwise by now. */
export const matchesNothing = (
  { attributes }: Pick<Budget, 'attributes'>,
  payments: readonly ActualPayment[],
): boolean => isFiltered(attributes) && sumPayments(payments) === 0 && usedUnpaid(payments) === 0;

/** What fell into a period. */
export const paymentsIn = (period: BudgetPeriod, payments: readonly ActualPayment[]): ActualPayment[] =>
  payments.filter(({ currency, date }) => currency === period.currency && holds(period, date));

export const calculateBudgetUsagePercentage = (actual: number, budget: number): number =>
  budget === 0 ? 0 : (actual / budget) * 100;

export type BudgetStatus = 'healthy' | 'on-track' | 'warning' | 'over-budget' | 'no-period' | 'unknown';

/** How much of today's period is spent, in percent; null where nobody knows, undefined without such a period. */
export type Usage = number | null | undefined;

/** A budget as far as its current period has come. */
export interface CurrentBudget extends Budget {
  /** More was spent than is known. */
  lacksBills?: boolean;
  /** Known where nothing was spent: credits may have paid for it. */
  invoiced?: number;
  /** Its filter finds no costs. */
  matchesNothing?: boolean;
}

/** From here on a budget stands badly, whatever else is still to come. */
const WARNING = 80;

/** Whether a share would pass for good news, although bills are missing. */
export const isDoubtful = (usage: number, lacksBills: boolean | undefined): boolean => !!lacksBills && usage < WARNING;

export function usageStatus(usage: Usage, lacksBills?: boolean): BudgetStatus {
  if (usage === undefined) return 'no-period';
  if (usage === null || isDoubtful(usage, lacksBills)) return 'unknown';
  return usage >= 100 ? 'over-budget' : usage >= WARNING ? 'warning' : usage >= 50 ? 'on-track' : 'healthy';
}

export function usageOf({ budgetPeriods, currentPeriodSpending: spent }: Budget, today: string): Usage {
  const current = findCurrentBudgetPeriod(budgetPeriods, today);
  return current && (spent === null ? null : calculateBudgetUsagePercentage(spent, current.amount));
}

export const statusKeyFor = (budget: CurrentBudget, today: string): BudgetStatus =>
  usageStatus(usageOf(budget, today), budget.lacksBills || budget.matchesNothing);

export const shareMonth = (one: BudgetPeriod, other: BudgetPeriod): boolean =>
  monthOf(one) <= lastMonthOf(other) && monthOf(other) <= lastMonthOf(one);

export const hasOverlap = (periods: readonly BudgetPeriod[]): boolean =>
  periods.some((one, index) => periods.slice(index + 1).some(other => shareMonth(one, other)));
