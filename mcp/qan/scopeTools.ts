/*
 * Offers the tools by which ids are found before costs are read: those of accounts, of
 * organisations and of the cost centres within one. Each tool reads its sources from the engine in
 * parallel and joins them into one plain object. What is shared carries an accessId, which
 * qan_units takes back to read the tree through that grant. Sync times and allocation are extras:
 * if reading them fails, the names are still told.
 */
import type { List } from '#common/billRecords.ts';
import { modelInput } from '#common/modelInput.ts';
import { accessId, anyId, dataTool, month } from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';
import { defaultRuleset } from './readBills.ts';
import { isPart, sharedAccounts, sharedTargets } from './sharedTargets.ts';

interface Unit {
  id: string;
  fullName: string;
  children?: List<Unit>;
  mounts?: List<Unit>;
}

/**
 * Depth first: a unit stands before what is below it, its children before its mounts, and the root
 * is listed too. A with child B and mount C gives A, B, C. Nothing in the result marks a mount as
 * one.
 */
const flat = (unit: Unit): { id: string; path: string }[] => [
  { id: unit.id, path: unit.fullName },
  ...[...(unit.children ?? []), ...(unit.mounts ?? [])].flatMap(flat),
];

/** The sync page shows no other time: 2026-12-24 08:30. */
const onUsersClock = new Intl.DateTimeFormat('sv-SE', { dateStyle: 'short', timeStyle: 'short' });

/** How each account's bills were last collected; not every engine can say. */
async function latestSyncs(engine: EngineClient): Promise<Map<string, string>> {
  type Jobs = { jobList?: List<{ accountId?: string; state: string; updatedAt?: string }> };
  // A failed read counts as no jobs. The rejection would otherwise pass through Promise.all in
  // qan_accounts and cost the user the whole list.
  const { jobList } = await engine.read<Jobs>('job/latest-sync').catch((): Jobs => ({}));
  return new Map(
    (jobList ?? []).map(({ accountId = '', state, updatedAt = '' }) => {
      // An absent time is parsed from '' to NaN, which is falsy, so the state is told alone;
      // format would throw a RangeError on NaN.
      const time = Date.parse(updatedAt);
      return [accountId, time ? `${state}, ${onUsersClock.format(time)}` : state];
    }),
  );
}

export const scopeTools = [
  dataTool(
    'qan_accounts',
    "Lists the user's cloud accounts and those that are shared with them: id, name, provider, currency, and how and when the bills were last collected. Of a shared account with onlyPart the user sees only the costs that pass these filters.",
    modelInput({}),
    async engine => {
      type Own = { id: string; name: string; type: string; currency: string };
      const [{ accountList }, shared, syncs] = await Promise.all([
        engine.read<{ accountList?: List<Own> }>('prov/account'),
        sharedAccounts(engine),
        latestSyncs(engine),
      ]);
      // Own accounts come first, then the shared ones with their accessId. What stays undefined,
      // such as lastBillSync without a job or onlyPart of a whole account, vanishes when qanServer
      // turns the answer into JSON.
      return {
        accounts: [
          ...(accountList ?? []).map(({ id, name, type: provider, currency }) => ({
            id,
            name,
            provider,
            currency,
            lastBillSync: syncs.get(id),
          })),
          ...shared.map(account => ({
            id: account.accountId,
            name: account.accountName,
            provider: account.accountType,
            sharedBy: account.adminName,
            accessId: account.rbacAccessId,
            onlyPart: isPart(account) ? account.attributes : undefined,
            lastBillSync: syncs.get(account.accountId),
          })),
        ],
      };
    },
  ),

  dataTool(
    'qan_domains',
    'Lists the organisations (集合) into which costs are allocated, and the cost centres that others share with the user.',
    modelInput({}),
    async engine => {
      const [{ domainList }, targets] = await Promise.all([
        engine.read<{ domainList?: List<{ id: string; name: string; desc?: string }> }>('domain'),
        sharedTargets(engine),
      ]);
      // The targets are the user's own and those of each team, so a unit granted in both ways is
      // listed twice, each time with the accessId of that grant.
      const shared = targets.flatMap(({ sharedUnits }) => sharedUnits ?? []);
      // Without a unit id the grant covers the whole organisation, and both unit fields are left
      // out.
      return {
        domains: (domainList ?? []).map(({ id, name, desc }) => ({ id, name, desc })),
        shared: shared.map(unit => ({
          domainId: unit.domainId,
          domainName: unit.domainName,
          unitId: unit.id || undefined,
          unitName: unit.id ? unit.name : undefined,
          sharedBy: unit.adminName,
          accessId: unit.rbacAccessId,
        })),
      };
    },
  ),

  dataTool(
    'qan_units',
    'Lists the cost centres (单元) of an organisation with their paths. Of an own organisation also how far the bill of each bound account is allocated, and the months with rules of their own or a lock: what explains an allocation that does not take effect.',
    modelInput({
      domainId: anyId.describe('Id of an organisation, from qan_domains'),
      month: month.optional().describe('The month whose allocation is shown; absent: the general rule'),
      accessId,
    }),
    async (engine, { domainId, month: of = '', accessId: grant }) => {
      // Only the allocation has a catch of its own: its error becomes a problem beside the units,
      // while a tree that can't be read fails the call.
      const [{ tree }, allocation] = await Promise.all([
        engine.read<{ tree?: Unit | null }>(`domain/${domainId}/unit//tree`, grant),
        // The names are of use without it. Who shares an organisation keeps its rules.
        grant ? undefined : allocationOf(engine, domainId, of).catch((error: Error) => ({ problem: error.message })),
      ]);
      return { units: tree ? flat(tree) : [], allocation };
    },
  ),
];

/**
 * Goes in two steps, since the id of the ruleset is part of the other three paths. Without a
 * default ruleset the answer has no allocation at all. An empty month is sent on as it is, and
 * measuredMonth then tells which one the engine measured.
 */
async function allocationOf(engine: EngineClient, domainId: string, of: string) {
  const rulesetId = await defaultRuleset(engine, domainId);
  if (!rulesetId) return undefined;
  const ruleset = `domain/${domainId}/ruleset/${rulesetId}`;
  type Progress = {
    month: string;
    currency: string;
    list?: List<{ accountId: string; total?: number; assigned?: number }>;
  };
  const [progress, bound, months] = await Promise.all([
    engine.read<Progress>(`${ruleset}/accounts/progress?month=${of}`),
    engine.read<{ list?: List<{ accountId: string; mode?: string; key?: string }> }>(`${ruleset}/accounts?month=${of}`),
    engine.read<{ list?: List<{ month: string; custom?: boolean; locked?: boolean }> }>(`${ruleset}/months`),
  ]);
  // Keyed by account, to join what was billed to the accounts that are bound below.
  const billed = new Map((progress.list ?? []).map(entry => [entry.accountId, entry]));
  return {
    measuredMonth: progress.month,
    currency: progress.currency,
    boundAccounts: (bound.list ?? []).map(({ accountId, mode, key }) => {
      const { total = 0, assigned = 0 } = billed.get(accountId) ?? {};
      // Tells a missing bill from missing amounts: an entry without numbers gives total 0 and
      // assigned 0, no entry gives noBill.
      return { accountId, mode, key, ...(billed.has(accountId) ? { total, assigned } : { noBill: true }) };
    }),
    specialMonths: (months.list ?? []).flatMap(({ month: special, custom, locked }) =>
      custom || locked ? { month: special, ...(custom && { ownRules: true }), ...(locked && { locked }) } : [],
    ),
  };
}
