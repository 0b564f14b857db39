import { parseCron } from '#common/cron.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { grantOf, latestPartToTell, ownAccounts, readableAccount, toldApart, type Caller } from '../access.ts';
import { addDays, addMonths } from '../days.ts';
import { billedResources } from '../inventory/billedResources.ts';
import { countByAccount } from '../inventory/products.ts';
import { listRecords, type ReportRecord, type Stored } from '../records.ts';
import { notFound } from '../router.ts';
import type { User } from '../users.ts';
import { accountCosts, type BillQuery, type Costs, costsMessage, organisationCosts } from './billMessage.ts';
import { channelOf, sendToChannel } from './sendToChannel.ts';
import { wordsOf } from './words.ts';
import type { Engine } from '../engine.ts';

/** Whether a report comes on one day of a month at most. */
export const isMonthly = (spec: string): boolean => parseCron(spec).monthday !== null;

/** Sends a report as it stands now, with the eyes of whoever made it. One that is late tells of the month it was due for. */
export async function sendReport(
  engine: Engine,
  { id, data }: Stored<'report'>,
  {
    send = sendToChannel,
    day,
  }: { send?: (...message: Parameters<typeof sendToChannel>) => Promise<unknown>; day?: string } = {},
): Promise<void> {
  const channel = await channelOf(engine.database, data.channelId);
  const { today } = await engine.ready();
  const due = day ?? today;
  // It tells of the month that is over then, and so does every report on the first.
  const month = isMonthly(data.spec) ? addMonths(due.slice(0, 7), -1) : addDays(due, -1).slice(0, 7);
  const period = { start: month, end: month };
  const query: BillQuery = { granularity: 'monthly', timePeriod: period, toCurrency: data.payload.toCurrency };
  const language = data.language || channel.data.language;
  const caller = await callerOf(engine, data);
  const message =
    data.type === 'resource'
      ? { title: data.name, text: await resourceCounts(caller, data, language) }
      : costsMessage(data.name, await reportCosts(caller, data, query), { period, today, language });
  await send(engine, channel.id, message, { topic: 'report', subject: id });
}

async function callerOf(engine: Engine, { userId, payload }: ReportRecord): Promise<Caller> {
  const user: User = { id: userId, email: '', fullName: '', avatar: '', language: 'en', state: 'active' };
  const { rbacAccessId, account, accounts, domain } = payload;
  if (!rbacAccessId) return { engine, user, accessId: undefined };
  const targets = [account.accountId || accounts[0]?.accountId, domain.unitId, domain.domainId];
  return { engine, user, ...(await latestPartToTell(engine.database, user, rbacAccessId, ...targets)) };
}

/** The share by which a report is sent now, "" for one of its maker's own. Refused where what it is about is no longer shared. */
export async function shareOf(engine: Engine, data: ReportRecord): Promise<string> {
  const { user, accessId } = await callerOf(engine, data);
  return accessId ? (await grantOf(engine.database, user, accessId)).id : '';
}

/** A line for each of the accounts whose resources can be listed. */
async function resourceCounts(caller: Caller, { payload }: ReportRecord, language: string): Promise<string> {
  const covered = await coveredAccounts(caller, payload);
  const accounts = covered.filter(({ data }) => providerHas('inventory', data.type));
  const counts = countByAccount(await billedResources(caller));
  const lines = accounts.map(({ id, data }) => `- ${data.name}: ${counts.get(id) ?? 0}`);
  const all = accounts.reduce((sum, { id }) => sum + (counts.get(id) ?? 0), 0);
  // Under a report's name alone the numbers would be taken for costs.
  return [`${wordsOf(language).resources}: ${all}`, ...lines].join('\n');
}

/** Those that are named, or else all. Where none of them is left there is nothing to report. */
async function coveredAccounts(call: Caller, { accounts }: ReportRecord['payload']) {
  const chosen = new Set(accounts.map(({ accountId }) => accountId));
  const covered = (await ownAccounts(call)).filter(({ id }) => chosen.size === 0 || chosen.has(id));
  if (covered.length === 0) throw notFound('Cloud account');
  return toldApart(call, covered);
}

async function reportCosts(call: Caller, { type, payload }: ReportRecord, query: BillQuery): Promise<Costs[]> {
  const { account, accounts } = payload;
  if (type === 'aBill' || type === 'aBillRbac') {
    // Older reports name their account in the list.
    const named = account.accountId ? account : accounts[0];
    if (!named) throw notFound('Cloud account');
    const { accountId, groupBy } = named;
    const [covered] = await toldApart(call, [await readableAccount(call, accountId)]);
    return [await accountCosts(call.engine, covered!, { ...query, groupBy })];
  }
  if (type === 'uBill' || type === 'uBillRbac') {
    const { domainId, ruleset: rulesetId, unitId } = payload.domain;
    return [await organisationCosts(call, { domainId, rulesetId, unitId }, query)];
  }
  const chosen = new Map(accounts.map(({ accountId, groupBy }) => [accountId, groupBy]));
  const covered = await coveredAccounts(call, payload);
  return Promise.all(
    covered.map(each => accountCosts(call.engine, each, { ...query, groupBy: chosen.get(each.id) ?? '' })),
  );
}

/** The reports that channels get, oldest first. */
export const reportsOf = (engine: Engine, channelId: string) =>
  listRecords(engine.database, 'report', { having: { channelId } });
