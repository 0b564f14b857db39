/*
 * Builds the message of a stored report and hands it to the report's channel. The stored record
 * decides the path: its type chooses between resource counts and costs, and its user and access id
 * form the caller through whom accounts are looked up. Costs come back as a list, one entry for
 * each account or a single one for an organisation, which costsMessage turns into text.
 */
import { providerHas } from '#common/providerFeatures.ts';
import { ownAccounts, readableAccount, type Caller } from '../access.ts';
import { addDays } from '../days.ts';
import { billedResources } from '../inventory/billedResources.ts';
import { countByAccount } from '../inventory/products.ts';
import { listRecords, type ReportRecord, type Stored } from '../records.ts';
import { notFound } from '../router.ts';
import type { User } from '../users.ts';
import { accountCosts, type BillQuery, type Costs, costsMessage, organisationCosts } from './billMessage.ts';
import { channelOf, sendToChannel } from './sendToChannel.ts';
import type { Engine } from '../engine.ts';

/** Sends a report as it stands now, with the eyes of whoever made it. */
export async function sendReport(
  engine: Engine,
  { id, data }: Stored<'report'>,
  send: (...message: Parameters<typeof sendToChannel>) => Promise<unknown> = sendToChannel,
): Promise<void> {
  // Looked up first, so a report whose channel is gone fails before its costs are worked out.
  const channel = await channelOf(engine.database, data.channelId);
  const { today } = await engine.ready();
  // On the first of a month the one that has just ended is of interest.
  const month = addDays(today, -1).slice(0, 7);
  // Both ends are the same month: with today 2026-03-01 it is 2026-02, with 2026-03-18 it is
  // 2026-03.
  const period = { start: month, end: month };
  const query: BillQuery = { granularity: 'monthly', timePeriod: period, toCurrency: data.payload.toCurrency };
  const language = data.language || channel.data.language;
  const caller = callerOf(engine, data);
  const message =
    data.type === 'resource'
      ? { title: data.name, text: await resourceCounts(caller, data) }
      : costsMessage(data.name, period, await reportCosts(caller, data, query), language);
  // The result is dropped, so a message that was merely kept counts as no failure here; a sender
  // that throws instead, such as sendAsAsked, makes the report fail.
  await send(engine, channel.id, message, { topic: 'report', subject: id });
}

/**
 * Only the id is the real user's; the other fields are fillers. An empty access id becomes
 * undefined.
 */
function callerOf(engine: Engine, { userId, payload }: ReportRecord): Caller {
  const user: User = { id: userId, email: '', fullName: '', avatar: '', language: 'en', state: 'active' };
  return { engine, user, accessId: payload.rbacAccessId || undefined };
}

/** A line for each of the accounts whose resources can be listed. */
async function resourceCounts(caller: Caller, { payload }: ReportRecord): Promise<string> {
  const chosen = new Set(payload.accounts.map(({ accountId }) => accountId));
  const accounts = (await ownAccounts(caller)).filter(
    ({ id, data }) => providerHas('inventory', data.type) && (chosen.size === 0 || chosen.has(id)),
  );
  // Accounts without an entry in these counts still get their line, with 0.
  const counts = countByAccount(await billedResources(caller));
  return accounts.map(({ id, data }) => `${data.name}: ${counts.get(id) ?? 0}`).join('\n');
}

async function reportCosts(call: Caller, { type, payload }: ReportRecord, query: BillQuery): Promise<Costs[]> {
  const { account, accounts } = payload;
  if (type === 'aBill' || type === 'aBillRbac') {
    // Older reports name their account in the list.
    const named = account.accountId ? account : accounts[0];
    if (!named) throw notFound('Cloud account');
    const { accountId, groupBy } = named;
    return [await accountCosts(call.engine, await readableAccount(call, accountId), { ...query, groupBy })];
  }
  if (type === 'uBill' || type === 'uBillRbac') {
    const { domainId, ruleset: rulesetId, unitId } = payload.domain;
    return [await organisationCosts(call, { domainId, rulesetId, unitId }, query)];
  }
  const own = await ownAccounts(call);
  const chosen = new Map(accounts.map(({ accountId, groupBy }) => [accountId, groupBy]));
  // An empty choice means all of the caller's own accounts. A chosen account that is no longer
  // among them drops out without an error.
  const covered = chosen.size > 0 ? own.filter(({ id }) => chosen.has(id)) : own;
  // The order is that of the own accounts, not of the choice, and one failing account fails the
  // whole report.
  return Promise.all(
    covered.map(each => accountCosts(call.engine, each, { ...query, groupBy: chosen.get(each.id) ?? '' })),
  );
}

/** The reports that channels get, oldest first. */
export const reportsOf = (engine: Engine, channelId: string) =>
  listRecords(engine.database, 'report', { having: { channelId } });
