import { z } from 'zod';
import { formatDateTime } from '#common/time.ts';
import { isOwn, ownChannel, ownerOf, ownRecords, readableAccount, type Caller } from '../access.ts';
import {
  addRecord,
  changeRecord,
  findRecord,
  listRecords,
  removeRecords,
  type AlertSubscriptionRecord,
  type Stored,
} from '../records.ts';
import { forbidden, notFound, route, type Route } from '../router.ts';
import { isStillShared, judgeAsMaker, lastFullDay, sendAlerts, type Verdicts } from '../sendings/anomalyAlerts.ts';
import { sendAsAsked } from '../sendings/sendToChannel.ts';
import { flag, groupBy, includes, metric, scope, text, toCurrency } from './inputs.ts';
import { pageOf } from './tables.ts';

const accountSubscription = z.object({
  title: text,
  groupBy,
  billType: metric,
  toCurrency,
  webhookId: z.string(),
  checkAllGroups: flag,
  includes,
});

const path = '/v1/qan/prov/account/:accountId/bills/anomaly/subscription';

/**
 * Who hears of an account's anomalies. Everyone who may read the account has subscriptions of their own, and nothing to do
 * with those of others.
 */
export const alerts: Route[] = [
  route('GET', path, {}, async call => ({ list: await listSubscriptions(call, (await accountOf(call)).id) })),

  route('POST', path, { body: accountSubscription }, async call => {
    await addSubscription(call, { ...call.body, scope: (await accountOf(call)).id });
  }),

  route('POST', `${path}/:subscriptionId`, { body: accountSubscription }, async call =>
    changeSubscription(call, (await accountOf(call)).id, call.body),
  ),

  route('DELETE', `${path}/:subscriptionId`, {}, async call => removeSubscription(call, (await accountOf(call)).id)),

  route('POST', `${path}/:subscriptionId/notify`, {}, async call => sendNow(call, (await accountOf(call)).id)),

  route('POST', `${path}/:subscriptionId/events`, { body: z.object({ scope }) }, async call =>
    listEvents(call, (await accountOf(call)).id, call.body.scope),
  ),
];

const accountOf = (call: Caller & { params: { accountId: string } }) => readableAccount(call, call.params.accountId);

type OneSubscription = Caller & { params: { subscriptionId: string } };

export async function listSubscriptions(call: Caller, of: string) {
  const [subscriptions, channels] = await Promise.all([
    ownRecords(call, 'alertSubscription', { scope: of }),
    ownRecords(call, 'channel'),
  ]);
  return subscriptions.map(({ id, data }) => {
    const {
      scope: _scope,
      accessId: _access,
      toldUntil: _told,
      toldGroups: _groups,
      missed: _missed,
      webhookId,
      toCurrency: currency,
      ...shown
    } = data;
    const channel = channels.find(entry => entry.id === webhookId);
    const webhook = channel && {
      id: channel.id,
      name: channel.data.name,
      type: channel.data.type,
      emailProps: { to: channel.data.emailProps['to'] },
    };
    return { id, ...shown, currency, webhook: webhook ?? { id: webhookId, name: '', type: '', emailProps: null } };
  });
}

export async function addSubscription(call: Caller, subscription: AlertSubscriptionRecord): Promise<void> {
  await ownChannel(call, subscription.webhookId);
  const data = { ...subscription, accessId: call.accessId ?? '' };
  const owner = ownerOf(call);
  // What is charged from now on is news, also of the days before.
  const toldUntil = await lastFullDay(call.engine, { owner, data });
  await addRecord(call.engine.database, 'alertSubscription', { ...data, toldUntil }, { owner });
}

export async function changeSubscription(
  call: OneSubscription,
  of: string,
  change: Partial<AlertSubscriptionRecord> & { webhookId: string },
): Promise<void> {
  const subscription = await subscriptionOf(call, of);
  const { id, data } = subscription;
  await ownChannel(call, change.webhookId);
  await changeRecord(call.engine.database, 'alertSubscription', id, {
    ...change,
    // What was shared anew is read through another share. Until then the open one may be of another client's part.
    ...(!(await isStillShared(call.engine, subscription)) && { accessId: call.accessId ?? '' }),
    // Another channel hasn't heard yet whose bills are missing.
    ...(change.webhookId !== data.webhookId && { missed: '' }),
  });
}

async function subscriptionOf(call: OneSubscription, of: string): Promise<Stored<'alertSubscription'>> {
  const subscription = await findRecord(call.engine.database, 'alertSubscription', call.params.subscriptionId);
  if (subscription?.data.scope !== of) throw notFound('Subscription');
  if (!isOwn(subscription, call)) throw forbidden();
  return subscription;
}

export async function removeSubscription(call: OneSubscription, of: string): Promise<void> {
  const { id } = await subscriptionOf(call, of);
  await removeRecords(call.engine.database, 'alertSubscription', [id]);
}

/** Sends what the running month has shown so far; until it has bills, what the last one has. A day's first bills tell too little. */
export async function sendNow(call: OneSubscription, of: string): Promise<void> {
  await call.engine.ready();
  const subscription = await subscriptionOf(call, of);
  const end = await lastFullDay(call.engine, subscription);
  const month = end.slice(0, 7);
  const soFar = { start: `${month}-01`, end };
  await sendAlerts(call.engine, subscription, month, {
    judge: async () => withoutCosts(subscription.data, await judgeAsMaker(call.engine, subscription, soFar)),
    send: async message => {
      await sendAsAsked(...message);
      return true;
    },
  });
}

/** What a filter finds no longer, as after a cloud tag was renamed, has no bills: nobody can tell that all is well with it. */
function withoutCosts({ includes }: AlertSubscriptionRecord, verdicts: Verdicts): Verdicts {
  const isFiltered = Boolean(includes?.dimensions?.length || includes?.tag?.key);
  const billed = verdicts.days.filter(({ noData }) => !noData);
  const hasCosts = billed.some(({ payment, invoice }) => payment.curr.total !== 0 || invoice.curr.total !== 0);
  if (!isFiltered || hasCosts || billed.length === 0) return verdicts;
  return { ...verdicts, days: billed.map(day => ({ ...day, noData: true })) };
}

/** The newest first. */
export async function listEvents(call: OneSubscription, of: string, page: z.infer<typeof scope>) {
  const { id } = await subscriptionOf(call, of);
  const events = await listRecords(call.engine.database, 'alertEvent', { having: { subscriptionId: id } });
  events.sort((one, other) => (one.createdAt < other.createdAt ? 1 : -1));
  const list = events.map(event => ({
    id: event.id,
    // By the reader's clock: a shared database has its own.
    alertedAt: formatDateTime(event.createdAt),
    month: event.data.month,
    groupKey: event.data.groupKey,
    success: event.data.success,
  }));
  return { list: pageOf(list, page), total: list.length };
}
