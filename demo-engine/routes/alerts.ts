/*
 * Manages subscriptions to anomaly alerts and the history of attempts to send them. The routes
 * resolve the account first and pass its id as "of" to the exported functions, which know nothing
 * of accounts: to them it is just the scope that a subscription is filed under. Calls on a single
 * subscription all pass through subscriptionOf, which checks scope and ownership before anything
 * is read or changed.
 */
import { z } from 'zod';
import { isOwn, ownChannel, ownerOf, ownRecords, readableAccount, type Caller } from '../access.ts';
import {
  addRecord,
  changeRecord,
  findRecord,
  listRecords,
  removeMatching,
  removeRecords,
  type AlertSubscriptionRecord,
  type Stored,
} from '../records.ts';
import { forbidden, notFound, route, type Route } from '../router.ts';
import { refuseToSend } from '../channels.ts';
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
    // The scope comes from the path and is set after the body, so a request can't file its
    // subscription under another account.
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

/**
 * Joins the caller's subscriptions with the caller's channels in memory. The scope is left out,
 * since the caller asked by it, and toCurrency goes out as "currency".
 */
export async function listSubscriptions(call: Caller, of: string) {
  const [subscriptions, channels] = await Promise.all([
    ownRecords(call, 'alertSubscription', { scope: of }),
    ownRecords(call, 'channel'),
  ]);
  return subscriptions.map(({ id, data: { scope: _scope, webhookId, toCurrency: currency, ...data } }) => {
    const channel = channels.find(entry => entry.id === webhookId);
    const webhook = channel && {
      id: channel.id,
      name: channel.data.name,
      type: channel.data.type,
      emailProps: { to: channel.data.emailProps['to'] },
    };
    return { id, ...data, currency, webhook: webhook ?? { id: webhookId, name: '', type: '', emailProps: null } };
  });
}

/**
 * The channel is checked before anything is stored, so that nobody subscribes with a channel of
 * someone else.
 */
export async function addSubscription(call: Caller, subscription: AlertSubscriptionRecord): Promise<void> {
  await ownChannel(call, subscription.webhookId);
  await addRecord(call.engine.database, 'alertSubscription', subscription, { owner: ownerOf(call) });
}

/**
 * All fields may be left out but webhookId, because the channel is checked anew with each change.
 */
export async function changeSubscription(
  call: OneSubscription,
  of: string,
  change: Partial<AlertSubscriptionRecord> & { webhookId: string },
): Promise<void> {
  const { id } = await subscriptionOf(call, of);
  await ownChannel(call, change.webhookId);
  await changeRecord(call.engine.database, 'alertSubscription', id, change);
}

async function subscriptionOf(call: OneSubscription, of: string): Promise<Stored<'alertSubscription'>> {
  const subscription = await findRecord(call.engine.database, 'alertSubscription', call.params.subscriptionId);
  // A missing subscription gives undefined, which differs from any scope, so it gets the same
  // answer as one of another scope. Only within the right scope is a foreign one told apart as
  // forbidden.
  if (subscription?.data.scope !== of) throw notFound('Subscription');
  if (!isOwn(subscription, call)) throw forbidden();
  return subscription;
}

export async function removeSubscription(call: OneSubscription, of: string): Promise<void> {
  const { database } = call.engine;
  const { id } = await subscriptionOf(call, of);
  // The history is tied to the subscription by its id alone, so it goes along with it.
  await removeMatching(database, 'alertEvent', { subscriptionId: id });
  await removeRecords(database, 'alertSubscription', [id]);
}

/** Every attempt leaves an entry in the history. */
export async function sendNow(call: OneSubscription, of: string): Promise<void> {
  const { id, data } = await subscriptionOf(call, of);
  const event = { subscriptionId: id, month: call.engine.today().slice(0, 7), groupKey: '', success: false };
  // Written before refuseToSend, so that an error thrown there doesn't cost the entry. It is
  // stored as failed from the outset.
  await addRecord(call.engine.database, 'alertEvent', event);
  await refuseToSend(call, data.webhookId);
}

/** The newest first. */
export async function listEvents(call: OneSubscription, of: string, page: z.infer<typeof scope>) {
  const { id } = await subscriptionOf(call, of);
  const events = await listRecords(call.engine.database, 'alertEvent', { having: { subscriptionId: id } });
  events.sort((one, other) => (one.createdAt < other.createdAt ? 1 : -1));
  // The time is cut to whole seconds: '2024-05-02T08:30:15.123Z' becomes '2024-05-02 08:30:15'.
  const list = events.map(event => ({
    id: event.id,
    alertedAt: event.createdAt.slice(0, 19).replace('T', ' '),
    month: event.data.month,
    groupKey: event.data.groupKey,
    success: event.data.success,
  }));
  // The total counts the whole history, not the page, so a page of 10 out of 37 still says 37.
  return { list: pageOf(list, page), total: list.length };
}
