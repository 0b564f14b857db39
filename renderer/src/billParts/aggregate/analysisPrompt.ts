import type { BillMoney, Metric } from '#common/billRecords.ts';
import { expectsMore, isAwaited } from '#common/estimates.ts';
import { hadBill } from '#common/hadBill.ts';
import { EPSILON } from '#common/money.ts';
import { isWholeMonths, parsePeriod } from '#common/period.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { round } from '#common/round.ts';
import { tellingMetric } from '#common/tellingMetric.ts';
import { formatDateTime } from '#common/time.ts';
import { buildViewHeader, withLanguage } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';

interface Entry {
  /** Entries of one key add up, under the name of the first. */
  key: string;
  name: string;
  amount: number;
}

/** What the evidence can't be taken for. */
export interface BriefStatus {
  /** The bill has one before it to compare with. */
  compared: boolean;
  /** More bills of the period will come. */
  partial: boolean;
  /** Accounts of which it lacks bills that should have come. */
  lacking?: readonly string[];
  /** Accounts of which there was none in the month before, or only that of a part of it. */
  lackingBefore?: readonly string[];
  /** Accounts of which more bills will come. */
  toCome?: readonly string[];
  /** The first month with bills, where that isn't the first of all, and the accounts whose bills begin after it does. */
  since?: { month?: string | undefined; accounts: readonly string[] } | undefined;
  /** When it was read, in milliseconds since the epoch; a page may have been open for hours. */
  readAt?: number;
}

const TOP = 5;

/** What the agent makes of credits, in every brief. What the user has set or entered looks like them. */
export const ON_CREDITS =
  'Where totals.invoiced is given, what it is above the payment was taken off by credits, by discounts or prices that the user has set or by their corrections, which nothing here tells apart: look at that before any change in use';

/** What the agent makes of them where days are compared. They alone make the week of the first of a month seem dear. */
export const ON_SUBSCRIPTIONS =
  'A subscription, support plan or registration is billed on one day of a month or year: where only one of the two spans holds it, say that it was billed there. That alone shows no trend and no saving, nor that it has begun or ended.';

/** What it makes of other currencies than the one shown where months are compared: their rate moves with every month. */
export function onRates(shown: string | undefined, billedIn: readonly string[]): string | undefined {
  const others = billedIn.filter(currency => currency !== shown);
  if (others.length === 0) return undefined;
  return `What is billed in ${others.join(', ')} is converted at each month's own exchange rate: it may seem to rise or fall by the rate alone, so explain no small change by use or price.`;
}

/** On the second of a month the rent of a data centre would pass for a third of all costs. */
const ON_PARTIAL =
  'The totals of a partial period are provisional: say so, and take them for no whole one. What is billed once a month, as rent or a support plan, may stand in them whole beside a few days of the rest: take its share for no lasting one.';

/** "Regenerate" sends the evidence as it was stored, and a chat may go on with it after hours. */
export const ON_AGE =
  'The evidence was read at basis.snapshotFetchedAt. Where that is an hour or more before the current time, newer bills may have come: read the totals anew first, or begin by saying of which day and time the amounts are.';

export const NO_BILLS = 'There is no bill of this period yet: what it costs is unknown, not 0.';

export function topFive(entries: readonly Entry[]): { name: string; amount: number }[] {
  const sums = new Map<string, { name: string; amount: number }>();
  for (const { key, name, amount } of entries) {
    const known = sums.get(key);
    if (known) known.amount += amount;
    else sums.set(key, { name, amount });
  }
  return [...sums.values()].toSorted((one, other) => other.amount - one.amount).slice(0, TOP);
}

type Billed = Parameters<typeof isAwaited>[0];

/** Among the largest, an account that has no bill yet would pass for one that cost nothing. */
export const hasBill = ({ noData, payment, invoice }: Billed): boolean =>
  !noData || !!payment?.curr?.total || !!invoice?.curr?.total;

/**
 * The names of the accounts of which a period awaits its first bill, as those that are billed by the month. Of one that was closed
 * the engine expects none.
 */
export function billsToCome<Account extends Billed & { type?: string; accountType?: string }>(
  accounts: readonly Account[],
  nameOf: (account: Account) => string,
): string[] {
  const isExpected = (account: Account) =>
    expectsMore(account) || (isAwaited(account) && providerHas('unsynced', account.accountType ?? account.type));
  return [...new Set(accounts.filter(account => !hasBill(account) && isExpected(account)).map(nameOf))];
}

/** The totals of a bill, with what was billed where credits have paid a part of it. */
export function totalsOf(
  bill: Pick<BillMoney, Metric>,
  metric: Metric,
  { compared, partial, lacking = [], lackingBefore = [], toCome = [], since }: BriefStatus,
) {
  const hasPrevious = compared && hadBill([bill]);
  const amountsOf = ({ curr, prev }: BillMoney[Metric]) => ({
    current: curr.total,
    previous: hasPrevious ? prev.total : null,
  });
  const { payment, invoice } = bill;
  const sides = hasPrevious ? (['curr', 'prev'] as const) : (['curr'] as const);
  const hasCredits = metric === 'payment' && sides.some(side => invoice[side].total - payment[side].total >= EPSILON);
  const isUnknown = partial && !payment.curr.total && !invoice.curr.total;
  const awaited = isUnknown ? [] : toCome.filter(name => !lacking.includes(name));
  return {
    ...amountsOf(bill[metric]),
    ...(isUnknown && { current: null, noBills: NO_BILLS }),
    // A few days would pass for all that they cost.
    ...(lacking.length > 0 && {
      billsMissing: `Since their sync stopped, their month was locked before, nobody entered them, or they are no longer shared: ${lacking.join(', ')}`,
    }),
    ...(awaited.length > 0 && {
      billsToCome: `Not all bills are in the totals, and what has none yet has not cost 0: ${awaited.join(', ')}`,
    }),
    ...(since?.month && {
      billsBegin: `No bill is known before ${since.month}, which is no cost of 0: say that the totals are of the time since`,
    }),
    ...(since?.accounts.length && {
      billedOnlySince: `Of these accounts the totals have nothing before the month or day named, so that they now bear a larger share than it seems: ${since.accounts.join(', ')}`,
    }),
    // All that they cost would pass for a rise.
    ...(hasPrevious &&
      lackingBefore.length > 0 && {
        previousLacks: `No bill of the whole month before is in this, as they began or were moved here within it or since, or bills are missing: ${lackingBefore.join(', ')}`,
      }),
    ...(hasCredits && { invoiced: amountsOf(invoice) }),
  };
}

/**
 * By which bill the largest entries are told. Where credits pay for everything each of them costs 0, and the first that come
 * would pass for the largest.
 */
export function listedBy(bill: Pick<BillMoney, Metric>, metric: Metric): { listed: Metric; note?: { lists: string } } {
  const listed = tellingMetric([bill], metric);
  if (listed === metric) return { listed };
  return { listed, note: { lists: 'Nothing is payable: the top lists hold what was invoiced, name it so' } };
}

/** Bills of single days lack the accounts that are billed by the month. */
export function isOfWholeMonths({ period = '' }: ViewContext): boolean {
  const { start, end } = parsePeriod(period.replaceAll(' ', ''));
  return isWholeMonths(start, end);
}

interface AnalysisPrompt extends Pick<BriefStatus, 'readAt'> {
  /** Where the evidence comes from. */
  snapshot: string;
  /** The order of its fields is part of the prompt. */
  evidence: {
    basis: { partial: boolean; [fact: string]: unknown };
    totals: ReturnType<typeof totalsOf> & Record<'onDemand' | 'subscription', number>;
    [top: string]: object;
  };
  /** The currencies of the accounts. */
  billedIn: readonly string[];
  /** How the findings are worded, and what they must not claim. */
  findings: string;
  caution: string;
}

/** Asks the agent to analyse a brief from the evidence that comes along. */
export function analysisPrompt(
  context: ViewContext,
  { snapshot, evidence, billedIn, findings, caution, readAt }: AnalysisPrompt,
): string {
  const { previous, invoiced } = evidence.totals;
  const onChange = isOfWholeMonths(context) ? onRates(context.currency, billedIn) : ON_SUBSCRIPTIONS;
  const rules = [
    evidence.basis.partial && ON_PARTIAL,
    invoiced && `${ON_CREDITS}.`,
    previous !== null && onChange,
    caution,
    ON_AGE,
  ];
  const basis = { ...evidence.basis, snapshotFetchedAt: formatDateTime(new Date(readAt || Date.now()).toISOString()) };
  const text = [
    buildViewHeader(context),
    '',
    `[Brief evidence pack — computed from the current ${snapshot} snapshot]`,
    // The agent would write fractions of a cent into its answer.
    JSON.stringify({ ...evidence, basis }, (_key, value) => (typeof value === 'number' ? round(value) : value)),
    '',
    '[Brief analysis task]',
    'Analyze this evidence first. Do not search for tools by default. Make at most two focused read-only queries, only if a missing fact would materially change the conclusion; otherwise name the gap and offer a follow-up investigation.',
    `Write a decision brief of about 400–600 Chinese characters, or the equivalent in the requested language: a one-sentence verdict, then up to three ranked findings ${findings} and their basis of comparison, ending with the most valuable next check. Clearly separate observed facts from possible causes. ${rules.filter(Boolean).join(' ')} Do not merely repeat the Top 5 rankings.`,
  ].join('\n');
  return withLanguage(text);
}
