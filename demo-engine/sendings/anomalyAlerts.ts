// Who subscribes to anomalies hears of them when new charges have shown them, and whenever they ask for it.
import type { TimePeriod } from '#common/billRecords.ts';
import { LATEST_BILLS } from '#common/estimates.ts';
import { providerHas } from '#common/providerFeatures.ts';
import {
  type Caller,
  grantsOf,
  latestPartToTell,
  nameAmongOwn,
  type ReadableAccount,
  readableAccount,
} from '../access.ts';
import { booksAsJudged, organisationAnomalies } from '../allocation/anomalies.ts';
import { readNoData } from '../allocation/bills.ts';
import { readableScope, type Scope } from '../allocation/domains.ts';
import { unallocatedCost } from '../allocation/overview.ts';
import { anomaliesOf } from '../bills/anomalies.ts';
import { postedOf } from '../bills/breakdown.ts';
import { bucketsOf } from '../bills/buckets.ts';
import { addDays } from '../days.ts';
import type { Engine } from '../engine.ts';
import { billsMonthsOnly } from '../providers.ts';
import {
  addRecord,
  type AlertSubscriptionRecord,
  changeOnce,
  findRecord,
  listRecords,
  type Stored,
} from '../records.ts';
import { nobody } from '../users.ts';
import { anomalyMessage, hasAnomaly, type Judged, missingMessage } from './anomalyMessage.ts';
import { targetSpending, withoutTime } from './budgetAlerts.ts';
import { filteredName, groupName } from './filteredName.ts';
import { channelOf, sendToChannel } from './sendToChannel.ts';
import { untilTaken } from './untilTaken.ts';

export type Verdicts = {
  name: string;
  days: readonly Judged[];
  groups: { key: string; days: readonly Judged[] }[];
  /** What an organisation's accounts cost that no cost centre bears: nobody has judged it. */
  unallocated?: () => Promise<number>;
};
type Subscription = Stored<'alertSubscription'>;

async function judgeAccount(
  call: Caller,
  { narrowing, ...account }: ReadableAccount,
  { groupBy, toCurrency, includes, checkAllGroups }: AlertSubscriptionRecord,
  timePeriod: TimePeriod,
): Promise<Verdicts> {
  const { database, today } = await call.engine.ready();
  const { anomalies, groups } = await anomaliesOf(database, account, today, {
    granularity: 'daily',
    groupBy,
    timePeriod,
    toCurrency,
    ...(includes && { includes }),
    narrowing,
    skipGroups: !checkAllGroups,
  });
  return {
    name: filteredName(await nameAmongOwn(call, account), narrowing, includes),
    days: anomalies ?? [],
    groups: (groups ?? []).map(group => ({ key: group.groupKey.key || '—', days: group.anomalies ?? [] })),
  };
}

async function judgeOrganisation(
  { engine }: Caller,
  scope: Scope,
  { toCurrency }: AlertSubscriptionRecord,
  timePeriod: TimePeriod,
): Promise<Verdicts> {
  const source = await engine.ready();
  const { anomalies, children } = await organisationAnomalies(source, scope, { timePeriod, toCurrency });
  return {
    unallocated: () => unallocatedCost(source, scope, timePeriod, anomalies[0]?.currency ?? 'USD'),
    name: scopeName(scope, anomalies[0]),
    days: anomalies,
    // The organisation itself is among them.
    groups: children
      .filter(({ id }) => id !== scope.unitId)
      .map(child => ({ key: child.shortName, days: child.anomalies })),
  };
}

export const scopeName = ({ domain, unitId }: Scope, judged: { fullName: string } | undefined) =>
  unitId === domain.id ? domain.data.name : `${domain.data.name}${judged?.fullName ?? ''}`;

interface Sending {
  judge: () => Promise<Verdicts>;
  /** Tells whether the message has reached everybody. */
  send: (message: Parameters<typeof sendToChannel>, groupKey: string) => Promise<boolean>;
  /** Says nothing where there is nothing unusual. */
  onlyNews?: boolean;
}

/**
 * One alert for the whole scope and, if the subscription is for all groups, one for each that has anomalies. Every attempt
 * leaves an entry in the history, also one that fails.
 */
export async function sendAlerts(
  engine: Engine,
  { id: subscriptionId, data: { billType, groupBy, checkAllGroups, webhookId } }: Subscription,
  judged: string,
  { judge, send, onlyNews = false }: Sending,
): Promise<void> {
  let groupKey = '';
  let month = judged;
  const keep = (success: boolean) =>
    addRecord(engine.database, 'alertEvent', { subscriptionId, month, groupKey, success });
  try {
    const { name, days, groups, unallocated } = await judge();
    const unusual = checkAllGroups ? groups.filter(group => hasAnomaly(group.days, billType)) : [];
    const whole = onlyNews && !hasAnomaly(days, billType) ? [] : [{ key: '', days }];
    for (const part of [...whole, ...unusual]) {
      groupKey = part.key;
      // News may reach from one month into the next.
      month = part.days.findLast(day => hasAnomaly([day], billType))?.timestamp.slice(0, 7) ?? judged;
      const { language } = (await channelOf(engine.database, webhookId)).data;
      const whose = [name, groupName(groupBy, groupKey)].filter(Boolean).join(' · ');
      // That all is well would else seem to be said of all costs.
      const left = groupKey || hasAnomaly(part.days, billType) ? 0 : await unallocated?.();
      const message = anomalyMessage(whose, part.days, billType, language, left);
      const about = { topic: 'anomaly', subject: subscriptionId };
      await keep(await send([engine, webhookId, message, about], groupKey));
    }
  } catch (error) {
    await keep(false);
    throw error;
  }
}

type Made = Pick<Subscription, 'owner' | 'data'>;

/** The last day that the charges of a subscription's account, or of all its cost centre's accounts, have completed. */
export async function lastFullDay(engine: Engine, subscription: Made): Promise<string> {
  const account = await findRecord(engine.database, 'account', subscription.data.scope);
  if (!account) return lastDayOfAll(engine, subscription);
  const yesterday = addDays(engine.today(), -1);
  const posted = await postedOf(engine.database, account.number, engine.today());
  return posted && posted.until < yesterday ? posted.until : yesterday;
}

/** So many days are accounts waited for whose providers bill late. */
const longestWait = 3;

/**
 * The last day that all accounts of a cost centre have completed. Without those that are still to come a rise in another one would
 * pass for usual costs, and is looked for only once.
 */
async function lastDayOfAll(engine: Engine, subscription: Made): Promise<string> {
  const source = await engine.ready();
  const { caller, target, unitId = '', rulesetId } = await makerOf(engine, subscription);
  const scope = await readableScope(caller, { domainId: target, unitId, rulesetId });
  const yesterday = addDays(source.today, -1);
  const { book } = await booksAsJudged(source, scope, yesterday);
  const { borneBy } = await readNoData(source, [book], bucketsOf('daily', { start: yesterday, end: yesterday }));
  const awaited = borneBy(book, scope.unitId).flatMap(({ account: { data }, posted: { until } }) => {
    const bringsDays = !providerHas('unsynced', data.type) && !billsMonthsOnly(data.type);
    return bringsDays && until >= addDays(source.today, -longestWait) ? until : [];
  });
  return [yesterday, ...awaited].sort()[0]!;
}

/** A holiday may have passed, and an uploaded report brings a month at once. What is older is seen in the program. */
const mostDays = 31;

/** Tells of the days that new charges have completed, each once. */
export const checkAnomalies = (engine: Engine): Promise<void> =>
  untilTaken('Anomalies', async () => {
    const { database } = await engine.ready();
    for (const { id, data } of await listRecords(database, 'alertSubscription')) {
      await untilTaken(`Anomalies "${data.title}"`, async () => {
        const subscription = await findRecord(database, 'alertSubscription', id);
        if (!subscription) return;
        await tellNews(engine, subscription);
        await tellMissing(engine, subscription);
      });
    }
  });

async function tellNews(engine: Engine, subscription: Subscription): Promise<void> {
  const { id, data } = subscription;
  const { toldUntil = '', toldGroups = {} } = data;
  const end = await lastFullDay(engine, subscription);
  // Older ones have never been told by themselves.
  const since = toldUntil ? addDays(toldUntil, 1) : end;
  if (since > end) return;
  const earliest = addDays(end, 1 - mostDays);
  const verdicts = await judgeAsMaker(engine, subscription, { start: since > earliest ? since : earliest, end });
  // Some providers bill a day or two late: those days are told once they are there.
  const until = verdicts.days.findLast(({ noData }) => !noData)?.timestamp ?? addDays(since, -1);
  if (until === toldUntil) return;
  const noted = { toldUntil: until, toldGroups: {} };
  if (!(await changeOnce(engine.database, 'alertSubscription', id, { toldUntil }, noted))) return;
  const told = new Map(Object.entries(toldGroups));
  const news = <Part extends { days: readonly Judged[] }>(part: Part, groupKey: string): Part => ({
    ...part,
    days: part.days.filter(({ timestamp }) => timestamp > (told.get(groupKey) ?? '')),
  });
  try {
    await sendAlerts(engine, subscription, until.slice(0, 7), {
      judge: async () => ({ ...news(verdicts, ''), groups: verdicts.groups.map(group => news(group, group.key)) }),
      send: async (message, groupKey) => {
        const { sent, refused } = await sendToChannel(...message);
        told.set(groupKey, until);
        return sent && refused.length === 0;
      },
      onlyNews: true,
    });
  } catch (error) {
    // Another attempt is for whom this one hasn't reached.
    const left = { toldUntil, toldGroups: Object.fromEntries(told) };
    await changeOnce(engine.database, 'alertSubscription', id, { toldUntil: until }, left);
    throw error;
  }
}

/** Tells once of each account whose bills have stopped: silence would pass for usual costs. */
async function tellMissing(engine: Engine, subscription: Subscription): Promise<void> {
  const { database, today } = await engine.ready();
  const { id, data } = subscription;
  const { caller, target, unitId, rulesetId } = await makerOf(engine, subscription);
  const { dimensions = [], tag } = data.includes ?? {};
  const scope =
    unitId === undefined
      ? ({ targetType: 'account', targetId: target, attributes: { dimensions, tags: tag } } as const)
      : ({ targetType: 'unit', targetId: unitId, attributes: { domainId: target, rulesetId } } as const);
  const spending = await targetSpending(
    caller,
    { ...scope, rbacAccessId: caller.accessId ?? '' },
    { startDate: addDays(today, -LATEST_BILLS), endDate: today, currency: data.toCurrency },
  );
  const missing = await spending.missing();
  const { missed: known = '' } = data;
  const missed = missing.map(withoutTime).join('\n');
  if (missed === known) return;
  if (!(await changeOnce(database, 'alertSubscription', id, { missed: known }, { missed }))) return;
  const news = missing.filter(account => !known.split('\n').includes(withoutTime(account)));
  if (news.length === 0) return;
  const keep = (success: boolean) =>
    addRecord(database, 'alertEvent', { subscriptionId: id, month: today.slice(0, 7), groupKey: '', success });
  try {
    const { language } = (await channelOf(database, data.webhookId)).data;
    const message = missingMessage(data.title, news, language);
    const { sent } = await sendToChannel(engine, data.webhookId, message, { topic: 'anomaly', subject: id });
    await keep(sent);
  } catch (error) {
    await changeOnce(database, 'alertSubscription', id, { missed }, { missed: known });
    await keep(false);
    throw error;
  }
}

/** The eyes of whoever made the subscription: what is no longer shared with them is told to nobody. */
async function makerOf(engine: Engine, { owner, data }: Made) {
  const [target = '', unitId, rulesetId = ''] = data.scope.split('/');
  const user = { ...nobody, id: owner };
  const share = data.accessId
    ? await latestPartToTell(engine.database, user, data.accessId, unitId, target)
    : { accessId: undefined };
  return { caller: { engine, user, ...share }, target, unitId, rulesetId };
}

/** Whether the share by which a subscription was made, or one in its place, still lasts. */
export async function isStillShared(engine: Engine, subscription: Subscription): Promise<boolean> {
  const { caller } = await makerOf(engine, subscription);
  return (await grantsOf(engine.database, caller.user)).some(({ id }) => id === caller.accessId);
}

/** Of several shared parts of an account the one that the subscription was made for, whichever is open. */
export async function judgeAsMaker(engine: Engine, subscription: Subscription, period: TimePeriod): Promise<Verdicts> {
  const { data } = subscription;
  const { caller, target, unitId, rulesetId } = await makerOf(engine, subscription);
  if (unitId === undefined) return judgeAccount(caller, await readableAccount(caller, target), data, period);
  return judgeOrganisation(caller, await readableScope(caller, { domainId: target, unitId, rulesetId }), data, period);
}
