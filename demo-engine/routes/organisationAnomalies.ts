/*
 * Finds the days on which an organisation or one of its units has unusual costs, explains such a
 * day, and manages the subscriptions to these alerts. Requests are first resolved to a Scope of
 * domain, unit and ruleset, which is also where the right to read is checked. Subscriptions are
 * stored under that scope as one text key: keyOf writes it and subscribedScope takes it apart
 * again, so the two have to change together. The cause of a day is worked out by judging the day
 * anew and then splitting its usage among the units below.
 */
import { z } from 'zod';
import { type Caller } from '../access.ts';
import { organisationAnomalies, organisationParams } from '../allocation/anomalies.ts';
import { allocatedUsage } from '../allocation/details.ts';
import { ownDomain, readableScope, type Scope } from '../allocation/domains.ts';
import { everyNode, nodeIn, treeOf } from '../allocation/tree.ts';
import { saveParams } from '../bills/anomalyParams.ts';
import { Cause } from '../bills/causes.ts';
import type { ChargeType } from '../bills/judge.ts';
import { findRecord } from '../records.ts';
import { invalid, notFound, route, type Route } from '../router.ts';
import { refuseToSend } from '../channels.ts';
import {
  addSubscription,
  changeSubscription,
  listEvents,
  listSubscriptions,
  removeSubscription,
  sendNow,
} from './alerts.ts';
import { algoParams } from './anomalies.ts';
import { flag, metric, scope as page, text, timePeriod, toCurrency } from './inputs.ts';

/**
 * A missing or null id has become an empty string by now, so this one check covers all three
 * cases.
 */
const ruleset = text.refine(id => id !== '', 'This organisation has no ruleset yet');
const days = z.object({ unitId: text, rulesetId: ruleset, timePeriod, toCurrency });
const day = days.extend({ groupId: text, webhookId: text, billType: metric });
const params = algoParams.pick({ params: true, applyToAll: true }).extend({ rulesetId: ruleset, groupId: text });
/**
 * Unlike the other bodies this one accepts an empty ruleset, as the list of subscriptions answers
 * that with an empty list instead of an error.
 */
const inScope = z.object({ unitId: text, rulesetId: text });
const subscription = inScope.extend({
  rulesetId: ruleset,
  title: text,
  billType: metric,
  toCurrency,
  webhookId: z.string(),
  checkAllGroups: flag,
});

type DomainCall = Caller & { params: { domainId: string } };

const scopeOf = (call: DomainCall, unitId: string, rulesetId: string) =>
  readableScope(call, { domainId: call.params.domainId, unitId, rulesetId });

const saveRoute = (path: string, chargeType: ChargeType): Route =>
  route('POST', `/v1/qan/domain/:domainId/bill/anomaly/params/${path}`, { body: params }, async call => {
    const { groupId, rulesetId, params: changed, applyToAll } = call.body;
    const { id: domainId } = await ownDomain(call, call.params['domainId']);
    // Saving needs a domain of the caller's own, which the line before has checked. The scope is
    // then resolved without the accessId of the call, and the unit that comes back is the one the
    // parameters are saved for.
    const scope = await readableScope({ ...call, accessId: undefined }, { domainId, unitId: groupId, rulesetId });
    const change = { group: scope.unitId, chargeType, params: changed, applyToAll };
    await saveParams(call.engine.database, organisationParams(scope), change);
  });

const subscriptions = '/v1/qan/domain/:domainId/bills/anomaly/subscription';

/** Days on which an organisation or a cost centre bears more than usual, and who hears of them. */
export const organisationAnomalyRoutes: Route[] = [
  route('POST', '/v1/qan/domain/:domainId/bills/anomaly', { body: days }, async call => {
    const scope = await scopeOf(call, call.body.unitId, call.body.rulesetId);
    return { dataPlane: await organisationAnomalies(await call.engine.ready(), scope, call.body) };
  }),

  route('POST', '/v1/qan/domain/:domainId/bills/anomaly/cause', { body: day }, async call => causeOf(call, call.body)),

  route('POST', '/v1/qan/domain/:domainId/bills/anomaly/notify', { body: day }, call =>
    refuseToSend(call, call.body.webhookId),
  ),

  saveRoute('ondemand', 'onDemand'),
  saveRoute('subscription', 'subscription'),

  route('POST', subscriptions, { body: inScope }, async call => {
    // Without a ruleset there is no scope to look up, and so no key under which subscriptions
    // could be stored.
    if (!call.body.rulesetId) return { list: [] };
    return { list: await listSubscriptions(call, keyOf(await scopeOf(call, call.body.unitId, call.body.rulesetId))) };
  }),

  route('POST', `${subscriptions}/create`, { body: subscription }, async call => {
    // The unit and the ruleset are taken out of the fields because they are stored as part of the
    // scope key.
    const { unitId, rulesetId, ...fields } = call.body;
    const scope = await scopeOf(call, unitId, rulesetId);
    await addSubscription(call, { ...fields, groupBy: 'unit', scope: keyOf(scope) });
  }),

  route('POST', `${subscriptions}/:subscriptionId`, { body: subscription }, async call => {
    // The body has to name a ruleset to be valid, but neither it nor the unit is used: a
    // subscription stays with the scope it was created for.
    const { unitId: _unit, rulesetId: _ruleset, ...change } = call.body;
    await changeSubscription(call, keyOf(await subscribedScope(call)), change);
  }),

  route('DELETE', `${subscriptions}/:subscriptionId`, {}, async call =>
    removeSubscription(call, keyOf(await subscribedScope(call))),
  ),

  route('POST', `${subscriptions}/:subscriptionId/notify`, {}, async call => {
    const scope = await subscribedScope(call);
    await sendNow(call, keyOf(scope));
  }),

  route('POST', `${subscriptions}/:subscriptionId/events`, { body: z.object({ scope: page }) }, async call =>
    listEvents(call, keyOf(await subscribedScope(call)), call.body.scope),
  ),
];

/**
 * Domain, unit and ruleset in this order, so d1, u2 and r3 give d1/u2/r3. The ids must not contain
 * a slash, or the key couldn't be split again.
 */
const keyOf = ({ domain, ruleset: { id }, unitId }: Scope) => [domain.id, unitId, id].join('/');

/** The scope of a subscription that the caller may read. */
async function subscribedScope(call: DomainCall & { params: { subscriptionId: string } }): Promise<Scope> {
  const found = await findRecord(call.engine.database, 'alertSubscription', call.params.subscriptionId);
  // A subscription that isn't found yields an empty list, so domainId is undefined and the check
  // below refuses it like one of another domain. The unit and ruleset are taken from the stored
  // key, and scopeOf then checks that the caller may read them.
  const [domainId, unitId = '', rulesetId = ''] = found?.data.scope.split('/') ?? [];
  if (domainId !== call.params.domainId) throw notFound('Subscription');
  return scopeOf(call, unitId, rulesetId);
}

/**
 * The whole organisation has the id of the domain as its unit and goes by the domain's name alone.
 * For a unit its full name follows without a separator.
 */
const nameOf = ({ domain, unitId }: Scope, judged: { fullName: string } | undefined) =>
  unitId === domain.id ? domain.data.name : `${domain.data.name}${judged?.fullName ?? ''}`;

async function dayOf(call: DomainCall, body: z.infer<typeof day>) {
  // The group is the unit that was picked on the page, and the unit of the body stands in when no
  // group is given.
  const scope = await scopeOf(call, body.groupId || body.unitId, body.rulesetId);
  const { anomalies } = await organisationAnomalies(await call.engine.ready(), scope, body);
  // Only the first result is used, so the period is expected to cover a single day. No result
  // means that there were no costs to judge, which is reported as invalid input.
  const [judged] = anomalies;
  if (!judged) throw invalid(`There are no costs on ${body.timePeriod.start}`);
  return { scope, judged };
}

async function causeOf(call: DomainCall, body: z.infer<typeof day>) {
  const { billType } = body;
  const { scope, judged } = await dayOf(call, body);
  const source = await call.engine.ready();
  // The usage is asked for in the currency of the judged day rather than the one in the body, so
  // that its amounts can be set against the anomaly.
  const [rows, tree] = await Promise.all([
    allocatedUsage(source, scope, {
      granularity: 'daily',
      timestamp: judged.timestamp,
      accountId: '',
      toCurrency: judged.currency,
    }),
    treeOf(source.database, scope.domain),
  ]);
  // Whatever lies deeper counts for the cost centre directly below the one in question.
  const unit = nodeIn(tree, scope.unitId);
  // Maps unit ids to the name their costs are shown under. With a unit A that has a child B, and C
  // below B, both B and C map to B's short name, while costs borne by A directly keep A's. Mounted
  // nodes are treated like children.
  const names = new Map([[scope.unitId, unit?.shortName ?? '']]);
  for (const child of [...(unit?.children ?? []), ...(unit?.mounts ?? [])]) {
    for (const { id } of everyNode(child)) names.set(id, child.shortName);
  }
  // Both sections share the same rows and names, and the charge type given to Cause tells them
  // apart.
  const section = (chargeType: ChargeType) => {
    const cause = new Cause(judged.anomaly, { billType, chargeType, currency: judged.currency });
    return cause.section(cause.byUnit(rows, id => names.get(id)));
  };
  return {
    report: {
      timestamp: judged.timestamp,
      accountName: nameOf(scope, judged),
      currency: judged.currency,
      onDemand: section('onDemand'),
      subscription: section('subscription'),
    },
  };
}
