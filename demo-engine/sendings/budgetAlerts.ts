import { isDeepStrictEqual } from 'node:util';
import type { ABill, BillIncludes, DimensionFilter, UBill } from '#common/billRecords.ts';
import { sharedInPart, withdrawnFrom } from '#common/mergeBills.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { type Caller, readableAccount } from '../access.ts';
import { organisationBills } from '../allocation/bills.ts';
import { readableScope } from '../allocation/domains.ts';
import { unallocatedCost } from '../allocation/overview.ts';
import { accountBills } from '../bills/accountBills.ts';
import { billsByAccount, overdueBills } from '../bills/missingBills.ts';
import type { Queries } from '../database.ts';
import { addDays } from '../days.ts';
import type { Engine } from '../engine.ts';
import {
  type BudgetPeriodRecord,
  type BudgetRecord,
  type BudgetRuleRecord,
  changeOnce,
  changeRecord,
  findRecord,
  listRecords,
  type Stored,
} from '../records.ts';
import { sql } from '../sql.ts';
import { nobody } from '../users.ts';
import { budgetMessage, noAmountMessage } from './budgetMessage.ts';
import { channelOf, sendToChannel } from './sendToChannel.ts';
import { mayPass, untilTaken } from './untilTaken.ts';

type Clock = Pick<Engine, 'settings' | 'today'>;

/** A period's days are those where it was made, wherever the engine stands: summer time may begin between its ends. */
function todayAt(bound: string, { settings, today }: Clock): string {
  const zone = /[+-]\d\d:\d\d$/.exec(bound)?.[0];
  return zone && !settings.today ? todayIn(zone) : today();
}

/** Both ends of a period belong to it. */
export const currentPeriodOf = ({ budgetPeriods }: BudgetRecord, clock: Clock): BudgetPeriodRecord | undefined =>
  budgetPeriods.find(
    ({ startDate, endDate }) =>
      startDate.slice(0, 10) <= todayAt(startDate, clock) && endDate.slice(0, 10) >= todayAt(endDate, clock),
  );

/** The one that ended last, within a month: until then its last bills come. One that was made afterwards limits nothing. */
const endedPeriodOf = ({ budgetPeriods }: BudgetRecord, clock: Clock): BudgetPeriodRecord | undefined =>
  budgetPeriods
    .filter(({ endDate, createdAt }) => {
      const [end, today] = [endDate.slice(0, 10), todayAt(endDate, clock)];
      return end < today && end >= addDays(today, -31) && createdAt.slice(0, 10) <= end;
    })
    // Of several in one month the first counts, as it did while they ran.
    .sort((one, other) => other.endDate.localeCompare(one.endDate))[0];

/** The day at an offset from UTC, such as "+08:00". */
const todayIn = (zone: string) =>
  new Date(Date.now() - Date.parse(`1970-01-01T00:00${zone}`)).toISOString().slice(0, 10);

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

interface Spending {
  spent: number;
  /** Accounts with the time whose bills that lacks, though they are overdue. */
  missing: () => Promise<string[]>;
  /** Accounts of which it has only a part. */
  inPart?: string[];
  /** What an organisation's accounts cost that no cost centre bears: that isn't in it either. */
  unallocated?: () => Promise<number>;
  /** What accounts cost that joined only when the period was over: nobody had planned with them. */
  joined?: number;
}

/** What a target cost in a period, in the period's currency: the same figure as its bill gives. */
export async function targetSpending(
  call: Caller,
  {
    targetType,
    targetId,
    rbacAccessId,
    attributes,
  }: Pick<BudgetRecord, 'targetType' | 'targetId' | 'rbacAccessId' | 'attributes'>,
  { startDate, endDate, currency }: Pick<BudgetPeriodRecord, 'startDate' | 'endDate' | 'currency'>,
): Promise<Spending> {
  const source = await call.engine.ready();
  const timePeriod = { start: startDate.slice(0, 7), end: endDate.slice(0, 7) };
  const query = { granularity: 'monthly', timePeriod, toCurrency: currency } as const;
  const spendingOf = (bills: readonly Pick<ABill, 'payment'>[], parts: Parameters<typeof overdueBills>[2]) => ({
    spent: bills.reduce((sum, { payment }) => sum + payment.curr.total, 0),
    missing: () => overdueBills(source, timePeriod, parts),
  });
  const caller = { ...call, accessId: rbacAccessId || undefined };
  if (targetType === 'unit') {
    const scope = await readableScope(caller, {
      domainId: textOf(attributes.domainId),
      rulesetId: textOf(attributes.rulesetId),
      unitId: targetId,
    });
    const bills = await organisationBills(source, scope, query);
    const { spent, missing } = spendingOf(bills, billsByAccount(bills));
    return {
      spent,
      missing: async () => [...(await missing()), ...withdrawnFrom(bills)],
      inPart: sharedInPart(bills),
      unallocated: () => unallocatedCost(source, scope, timePeriod, currency),
      joined:
        endDate.slice(0, 10) < source.today ? await costOfJoined(source.database, scope.ruleset.id, endDate, bills) : 0,
    };
  }
  const { narrowing, ...account } = await readableAccount(caller, targetId);
  const includes: BillIncludes = {
    dimensions: (attributes.dimensions as DimensionFilter[] | undefined) ?? [],
    tag: (attributes.tags as DimensionFilter | undefined) ?? null,
  };
  const bills = await accountBills(source.database, account, source.today, {
    ...query,
    groupBy: 'total',
    includes,
    narrowing,
    skipRows: true,
  });
  return spendingOf(bills, bills);
}

/** Accounts come with their history. An invoice that somebody enters in a new one is of the period all the same. */
async function costOfJoined(
  queries: Queries,
  rulesetId: string,
  endDate: string,
  bills: readonly UBill[],
): Promise<number> {
  const end = endDate.slice(0, 10);
  const joined = await queries.rows<{ id: string; type: string }>(sql`
    select id, data ->> 'type' as type from records left join postings on number = account
    where kind = 'account' and (made > ${end} or id in (
      select account_id from bound_accounts where ruleset_id = ${rulesetId} and month = '' and joined > ${end}))`);
  const ids = new Set(joined.flatMap(({ id, type }) => (providerHas('unsynced', type) ? [] : id)));
  const costs = bills.flatMap(({ billByAccount }) => billByAccount ?? []).filter(({ accountId }) => ids.has(accountId));
  return Math.max(
    0,
    costs.reduce((sum, { payment }) => sum + payment.curr.total, 0),
  );
}

/** The same, or null where nobody can tell: the target is gone, or no longer shared. */
export const knownSpending = (...budget: Parameters<typeof targetSpending>): Promise<number | null> =>
  targetSpending(...budget).then(
    ({ spent }) => spent,
    () => null,
  );

/** For alerts a failure that may pass says nothing of the target. */
const certainSpending = (...budget: Parameters<typeof targetSpending>): Promise<Spending | null> =>
  targetSpending(...budget).catch((error: unknown) => {
    if (mayPass(error)) throw error;
    return null;
  });

/** Tells the channels of a budget's rules whose threshold a period has reached, once for each period. */
export async function checkBudget(
  call: Caller,
  budgetId: string,
  checks = [checkEndedPeriod, checkCurrentPeriod],
): Promise<void> {
  for (const check of checks) {
    await untilTaken(`Budget ${budgetId}`, async () => {
      const { database } = call.engine;
      // The rules first: what they have told of a budget that changes meanwhile isn't told of the old one again.
      const rules = await listRecords(database, 'budgetRule', { having: { budgetId, isEnabled: true } });
      const budget = await findRecord(database, 'budget', budgetId);
      if (budget) await check(call, budget, rules);
    });
  }
}

/** Tells also that nobody can say any more what is spent, or that bills are missing, since silence would look like thrift. */
async function checkCurrentPeriod(call: Caller, budget: Stored<'budget'>, all: Rules): Promise<void> {
  const period = currentPeriodOf(budget.data, call.engine);
  if (!period || all.length === 0) return;
  const question = questionOf(budget.data, period);
  const spending = await certainSpending(call, budget.data, period);
  if (spending) await takeBack(call, all, { question, period, share: shareOf(spending, period) });
  // What is known again is told again.
  const alertedPeriod = spending === null ? question + UNKNOWN : question;
  const rules = all.filter(({ data }) => ![question, alertedPeriod].includes(data.alertedPeriod));
  await tell(call, budget, { period, spending, all, rules, alertedPeriod });
}

/**
 * What was told of a wrong bill, or before a discount was entered, says nothing of the day on which the threshold is really
 * reached.
 */
async function takeBack(
  { engine }: Caller,
  rules: Rules,
  { question, period, share }: { question: string; period: BudgetPeriodRecord; share: number },
): Promise<void> {
  for (const { id, data } of rules) {
    if (data.alertedPeriod !== question || share >= data.thresholdPercentage) continue;
    await changeOnce(engine.database, 'budgetRule', id, { alertedPeriod: question }, { alertedPeriod: period.id });
  }
}

const shareOf = ({ spent, joined = 0 }: Spending, { amount }: BudgetPeriodRecord): number =>
  ((spent - joined) / amount) * 100;

/** Much of a period is billed only when it is over. */
async function checkEndedPeriod(call: Caller, budget: Stored<'budget'>, all: Rules): Promise<void> {
  const period = endedPeriodOf(budget.data, call.engine);
  if (!period) return;
  const current = currentPeriodOf(budget.data, call.engine);
  // Who has heard of the running period doesn't go back to the one before, also once that has no limit any more.
  const concerned = all.filter(({ data: { since = '', alertedPeriod } }) => {
    const [id, month = ''] = toldIn(alertedPeriod) as [id: string, month?: string];
    return since <= period.endDate.slice(0, 10) && id !== current?.id && month <= period.endDate.slice(0, 7);
  });
  if (concerned.length === 0) return;
  const spending = await certainSpending(call, budget.data, period);
  if (spending === null) return;
  const question = questionOf(budget.data, period);
  await takeBack(call, concerned, { question, period, share: shareOf(spending, period) });
  const limit = [period.id, ...limitOf(period)];
  const rules = concerned.filter(({ data }) => !isDeepStrictEqual(toldIn(data.alertedPeriod), limit));
  await tell(call, budget, { period, spending, all, rules, alertedPeriod: question });
}

/** Tells each channel once that no period follows the last one: silence would look like thrift here, too. */
async function checkNextPeriod({ engine }: Caller, { id: subject, data }: Stored<'budget'>, all: Rules): Promise<void> {
  const ended = endedPeriodOf(data, engine);
  if (!ended || currentPeriodOf(data, engine)) return;
  const { database } = engine;
  const silentAfter = ended.endDate.slice(0, 10);
  const month = todayAt(ended.endDate, engine).slice(0, 7);
  const failures: unknown[] = [];
  for (const [webhookId, rules] of Map.groupBy(all, rule => rule.data.webhookId)) {
    if (rules.some(rule => rule.data.silentAfter === silentAfter)) continue;
    const [{ id, data: told }] = rules as [Stored<'budgetRule'>];
    const before = { silentAfter: told.silentAfter ?? '' };
    if (!(await changeOnce(database, 'budgetRule', id, before, { silentAfter }))) continue;
    try {
      const message = noAmountMessage(data.name, month, (await channelOf(database, webhookId)).data.language);
      await sendToChannel(engine, webhookId, message, { topic: 'Budget', subject });
    } catch (error) {
      failures.push(error);
      await changeOnce(database, 'budgetRule', id, { silentAfter }, before);
    }
  }
  if (failures.length > 0) throw failures.find(mayPass) ?? failures[0];
}

/** Another amount, target or month is another question. */
const questionOf = ({ targetId, rbacAccessId, attributes }: BudgetRecord, period: BudgetPeriodRecord): string =>
  JSON.stringify([period.id, ...limitOf(period), targetId, rbacAccessId, attributes]);

const limitOf = ({ startDate, amount, currency }: BudgetPeriodRecord) => [startDate.slice(0, 7), amount, currency];

const UNKNOWN = ' unknown';

/** Of which period a rule has told last, and what limit that had then, whatever the target was. */
function toldIn(alertedPeriod: string): unknown[] {
  const question = alertedPeriod.endsWith(UNKNOWN) ? alertedPeriod.slice(0, -UNKNOWN.length) : alertedPeriod;
  // The period alone: of its limit nothing is told, or nothing that still holds.
  return question.startsWith('[') ? (JSON.parse(question) as unknown[]).slice(0, 4) : [question];
}

export const hasToldOf = ({ alertedPeriod }: BudgetRuleRecord, period: BudgetPeriodRecord | undefined): boolean =>
  period !== undefined && toldIn(alertedPeriod)[0] === period.id;

/** An account whose bills are missing, by name alone: the time grows day by day. */
export const withoutTime = (account: string): string => account.replace(/ \([\d –-]+\)$/, '');

type Rules = readonly Stored<'budgetRule'>[];

interface Told {
  period: BudgetPeriodRecord;
  /** Null where nobody knows. */
  spending: Spending | null;
  all: Rules;
  /** Those of all that may still have something to tell. */
  rules: Rules;
  alertedPeriod: string;
}

async function tell(call: Caller, budget: Stored<'budget'>, told: Told) {
  const { period, spending, all, rules, alertedPeriod } = told;
  const { database } = call.engine;
  // A quarter's or a year's budget would be taken for a month's.
  const months = new Set([period.startDate.slice(0, 7), period.endDate.slice(0, 7)]);
  const name = `${budget.data.name} (${[...months].join(' – ')})`;
  const spent = spending?.spent ?? null;
  const missing = spending ? await spending.missing() : [];
  const share = spending ? shareOf(spending, period) : Infinity;
  const missedUntil = period.endDate.slice(0, 10);
  const missed = missing.map(withoutTime);
  // Missing bills are the same for all thresholds of which a channel hears.
  const isTold = (webhookId: string) => {
    const heard = all.filter(({ data }) => data.webhookId === webhookId && (data.missedUntil ?? '') >= missedUntil);
    const known = heard.flatMap(({ data }) => data.missed ?? []);
    return heard.some(({ data }) => data.missedUntil! > missedUntil) || missed.every(name => known.includes(name));
  };
  const failures: unknown[] = [];
  let unallocated: number | undefined;
  for (const { id, data } of rules) {
    const { thresholdPercentage: threshold, webhookId } = data;
    const isReached = share >= threshold;
    const { alertedPeriod: alertedBefore, missedUntil: missedBefore = '', missed: knownBefore = [] } = data;
    const isFirst = rules.find(other => other.data.webhookId === webhookId)!.id === id;
    // A threshold that is reached once the bills are there is still to be told.
    if (!isReached && (!isFirst || isTold(webhookId))) continue;
    const known = missedBefore === missedUntil ? knownBefore : [];
    const news = { missedUntil, missed: [...new Set([...known, ...missed])] };
    const before = isReached ? { alertedPeriod: alertedBefore } : { missedUntil: missedBefore, missed: data.missed };
    const after = isReached ? { alertedPeriod } : news;
    if (!(await changeOnce(database, 'budgetRule', id, before, after))) continue;
    try {
      const { language } = (await channelOf(database, webhookId)).data;
      unallocated ??= await spending?.unallocated?.();
      const measured = { spent, threshold, missing, inPart: spending?.inPart, unallocated };
      const message = budgetMessage(name, period, measured, language);
      const { sent } = await sendToChannel(call.engine, webhookId, message, { topic: 'Budget', subject: budget.id });
      if (!sent) continue;
    } catch (error) {
      // Others may be reached.
      failures.push(error);
      await changeOnce(database, 'budgetRule', id, after, before);
      continue;
    }
    const isNews = missed.length > 0 && missedBefore <= missedUntil;
    const lastAlertedAt = new Date().toISOString();
    await changeRecord(database, 'budgetRule', id, { lastAlertedAt, ...(isNews && news) });
  }
  if (failures.length > 0) throw failures.find(mayPass) ?? failures[0];
}

/** The same for all budgets, when new charges have come. */
export const checkBudgets = (engine: Engine): Promise<void> =>
  untilTaken('Budgets', async () => {
    for (const { id, owner } of await listRecords(engine.database, 'budget')) {
      const call = { engine, user: { ...nobody, id: owner }, accessId: undefined };
      // Who has just taken a month's amount away sees that, and may be about to enter another.
      await checkBudget(call, id, [checkEndedPeriod, checkCurrentPeriod, checkNextPeriod]);
    }
  });
