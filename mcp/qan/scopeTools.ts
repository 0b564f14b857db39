import { z } from 'zod';
import { askEach } from '#common/askEach.ts';
import type { List, TimePeriod } from '#common/billRecords.ts';
import { modelInput } from '#common/modelInput.ts';
import { monthBefore, today } from '#common/period.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { syncToneOf } from '#common/syncTone.ts';
import { toCent } from './amounts.ts';
import { readLate } from './billedUpTo.ts';
import { accessId, anyId, dataTool } from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';
import { grantsFor, isPart, sharedAccounts, sharedTargets } from './sharedTargets.ts';
import { type Bound, type Measured, unallocatedReader } from './unallocated.ts';

interface Unit {
  id: string;
  fullName: string;
  children?: List<Unit>;
  mounts?: List<Unit>;
}

/** The sync page shows no other time: 2026-12-24 08:30. */
const onUsersClock = new Intl.DateTimeFormat('sv-SE', { dateStyle: 'short', timeStyle: 'short' });

/** When each account's bills were last collected, or that this failed or goes on; not every engine can say. */
async function latestSyncs(engine: EngineClient): Promise<Map<string, object>> {
  type Jobs = { jobList?: List<{ accountId?: string; state: string; updatedAt?: string }> };
  const { jobList } = await engine.read<Jobs>('job/latest-sync').catch((): Jobs => ({}));
  const told = (state: string, updatedAt = '') => {
    const time = Date.parse(updatedAt);
    const at = time ? onUsersClock.format(time) : undefined;
    const tone = syncToneOf(state);
    if (tone === 'ok') return { lastBillSync: at };
    if (tone === 'run') return { billSyncRunning: true };
    return tone === 'fail' ? { billSyncFailed: at ?? true } : {};
  };
  return new Map((jobList ?? []).map(({ accountId = '', state, updatedAt }) => [accountId, told(state, updatedAt)]));
}

/** Where synced bills aren't those of the provider: its invoice has another total. */
function notInvoiced(type: string, ext: { billingMode?: string } | null = {}): { billsDiffer?: string } {
  const isByUse = type === 'Cloudflare' && ext?.billingMode === 'official';
  if (isByUse) return { billsDiffer: 'Its invoices also hold domain registrations, renewals and fixed plan fees' };
  return type === 'Cloudflare' || type === 'BaishanCloud'
    ? { billsDiffer: 'Only its CDN traffic, at prices that the user has set: its invoices may have other totals' }
    : {};
}

/** What is mounted is listed as if it stood there: a unit proposed below it would make a second one of its name. */
const flat = (unit: Unit, mounted?: true): { id: string; path: string; mounted?: true }[] => [
  { id: unit.id, path: unit.fullName, ...(mounted && { mounted }) },
  ...(unit.children ?? []).flatMap(child => flat(child, mounted)),
  ...(unit.mounts ?? []).flatMap(mount => flat(mount, true)),
];

export async function readUnits(engine: EngineClient, domainId: string, grant?: string) {
  const { tree } = await engine.read<{ tree?: Unit | null }>(`domain/${domainId}/unit//tree`, grant);
  return tree ? flat(tree) : [];
}

export const scopeTools = [
  dataTool(
    'qan_accounts',
    "Lists the user's cloud accounts and those that are shared with them: id, name, provider, currency, what their bills can be grouped by, and when the bills were last collected. Of a shared account with onlyPart the user sees only the costs that pass these filters: never give them as those of the whole account. After billSyncFailed the latest costs are missing; during billSyncRunning costs may be missing, of a new account also those of whole months. Beside what an account with billsDiffer cost or was invoiced, say how.",
    modelInput({ provider: z.string().optional().describe('Only accounts of this provider, such as "AWS"') }),
    async (engine, { provider }) => {
      type Own = {
        id: string;
        name: string;
        type: string;
        currency: string;
        groups?: List<string>;
        ext?: { billingMode?: string } | null;
      };
      const [{ accountList }, shared, syncs] = await Promise.all([
        engine.read<{ accountList?: List<Own> }>('prov/account'),
        sharedAccounts(engine),
        latestSyncs(engine),
      ]);
      const own = (accountList ?? []).map(({ id, name, type, currency, groups, ext }) => ({
        id,
        name,
        provider: type,
        currency,
        groupBy: (groups ?? []).map(each => (each === 'tag' || each === 'vtag' ? `${each}::KEY` : each)),
        ...notInvoiced(type, ext),
        // Whoever hears of no sync would take it for one that is missing.
        ...(providerHas('unsynced', type) ? { billsEnteredByUser: true } : syncs.get(id)),
      }));
      const all = [
        ...own,
        ...shared.map(account => ({
          id: account.accountId,
          name: account.accountName,
          provider: account.accountType,
          sharedBy: account.adminName,
          accessId: account.rbacAccessId,
          ...(isPart(account) && { onlyPart: account.attributes }),
          ...syncs.get(account.accountId),
        })),
      ];
      const wanted = provider?.toLowerCase();
      const accounts = all.filter(account => !wanted || account.provider.toLowerCase() === wanted);
      // "Google Cloud" mustn't pass for a provider without accounts: its type is "GCP".
      if (provider && accounts.length === 0) {
        const known = new Set(all.map(account => account.provider));
        throw new Error(`No account has the provider "${provider}". There are: ${[...known].join(', ') || 'none'}`);
      }
      return { accounts };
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
      const shared = targets.flatMap(({ sharedUnits }) => sharedUnits ?? []);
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
    'Lists the cost centres (单元) of an organisation with their paths. Those that are mounted belong to another organisation: propose no unit below them here, but say so. Of an own organisation also what explains its allocation: how much of the bill of each bound account is allocated (of one with nothingPayable, as where credits pay for everything, no amount tells: compare its invoice in the bill of the organisation with its own), the largest charges of the rest as mostlyUnallocated (where it is absent nothing tells them, least of all the largest services of the account), which accounts are not bound (of their costs at most a mounted part is allocated), and which months have rules of their own or a lock.',
    modelInput({
      domainId: anyId.describe('Id of an organisation, from qan_domains'),
      month: z
        .string()
        .regex(/^\d{4}-\d\d$/)
        .optional()
        .describe('The month whose allocation is shown; absent: the general rule'),
      accessId,
    }),
    async (engine, { domainId, month = '', accessId: grant }) => {
      const units = await readUnits(engine, domainId, grant);
      if (grant) return { units };
      // The names are of use without it.
      const allocation = await allocationOf(engine, domainId, month).catch(async (error: unknown) => {
        const grants = await grantsFor(engine, `domain/${domainId}`).catch(() => []);
        return grants.length > 0 ? undefined : { problem: (error as Error).message };
      });
      return { units, allocation };
    },
  ),
];

type SpecialMonth = { month: string; custom?: boolean; locked?: boolean };

async function specialMonths(engine: EngineClient, ruleset: string, grant?: string): Promise<SpecialMonth[]> {
  const { list } = await engine.read<{ list?: List<SpecialMonth> }>(`${ruleset}/months`, grant);
  return (list ?? []).filter(({ custom, locked }) => custom || locked);
}

/**
 * Beside a month that was allocated by other rules, a cost centre would seem to have saved or spent what only moved.
 * A locked one keeps the rules that it had, whatever became of them since.
 */
export async function otherRules(
  engine: EngineClient,
  ruleset: string,
  months: TimePeriod,
  grant?: string,
): Promise<{ otherRules?: string }> {
  // Who shares an organisation keeps its rules.
  const special = await specialMonths(engine, ruleset, grant).catch(() => []);
  const first = monthBefore(months.start);
  const own = special.filter(({ month }) => month >= first && month <= months.end);
  if (own.length === 0) return {};
  const named = own.map(({ month }) => month).join(', ');
  return {
    otherRules: `Allocated by rules of their own, or locked with those of that time: ${named}. Beside other months, costs may only have moved between cost centres, or in and out of the total`,
  };
}

type Progress = { month: string; currency: string; list?: List<Measured> };

/** How much is allocated of the month asked for, or else of the last one; in the month in which the accounts begin, of that. */
async function readProgress(engine: EngineClient, ruleset: string, month: string): Promise<Progress> {
  const read = (of: string) => engine.read<Progress>(`${ruleset}/accounts/progress?month=${of}`);
  const isPayable = ({ list }: Progress) => !!list?.some(({ total }) => toCent(total) !== 0);
  const progress = await read(month);
  if (month || isPayable(progress)) return progress;
  const running = await read(today().slice(0, 7)).catch(() => progress);
  return isPayable(running) ? running : progress;
}

async function allocationOf(engine: EngineClient, domainId: string, month: string) {
  const rulesetId = await defaultRuleset(engine, domainId);
  if (!rulesetId) return undefined;
  const ruleset = `domain/${domainId}/ruleset/${rulesetId}`;
  const [progress, bound, months, { accountList }, shared] = await Promise.all([
    readProgress(engine, ruleset, month),
    engine.read<{ list?: List<Bound> }>(`${ruleset}/accounts?month=${month}`),
    specialMonths(engine, ruleset),
    engine.read<{ accountList?: List<{ id: string; name: string }> }>('prov/account'),
    sharedAccounts(engine).catch(() => []),
  ]);
  const names = new Map([
    ...shared.map(account => [account.accountId, account.accountName] as const),
    ...(accountList ?? []).map(({ id, name }) => [id, name] as const),
  ]);
  const billed = new Map((progress.list ?? []).map(entry => [entry.accountId, entry]));
  const boundIds = new Set((bound.list ?? []).map(({ accountId }) => accountId));
  const readUnallocated = await unallocatedReader(engine, {
    domainId,
    rulesetId,
    month: progress.month,
    toCurrency: progress.currency,
  }).catch(() => undefined);
  const known = [...billed.values()].filter(({ accountId }) => boundIds.has(accountId));
  const isRunning = progress.month >= today().slice(0, 7);
  // The amounts are right without it.
  const late = isRunning ? undefined : await readLate(engine).catch(() => undefined);
  const isLate = (id: string) => late?.month === progress.month && late.ids.has(id);
  const sumOf = (part: 'total' | 'assigned') => toCent(known.reduce((sum, entry) => sum + (entry[part] ?? 0), 0));
  return {
    measuredMonth: progress.month,
    // A part of each cost would pass for all that isn't allocated of it.
    ...((isRunning || [...boundIds].some(isLate)) && { partial: true }),
    currency: progress.currency,
    boundAccounts: await askEach(bound.list ?? [], async account => {
      const { accountId, mode, key } = account;
      const bill = billed.get(accountId);
      return {
        accountId,
        name: names.get(accountId),
        mode,
        key,
        ...(isLate(accountId) && { partial: true }),
        ...(bill ? allocatedOf(bill) : { noBill: true }),
        // The amounts are right without it.
        ...(bill && (await readUnallocated?.(account, bill).catch(() => ({})))),
      };
    }),
    allBoundAccounts: { total: sumOf('total'), assigned: sumOf('assigned') },
    // Who asks what isn't allocated asks for these, too.
    unboundAccounts: (accountList ?? []).filter(({ id }) => !boundIds.has(id)).map(({ id, name }) => `${name} (${id})`),
    specialMonths: months.map(({ month: of, custom, locked }) => ({
      month: of,
      ...(custom && { ownRules: true }),
      ...(locked && { locked }),
    })),
  };
}

/** Nothing of nothing would pass for an account without a bill, or one that nobody has allocated. */
const allocatedOf = ({ total = 0, assigned = 0 }: { total?: number; assigned?: number }) =>
  toCent(total) === 0 && toCent(assigned) === 0 ? { nothingPayable: true } : { total, assigned };

/** An organisation has one set of rules, made with it. */
export async function defaultRuleset(engine: EngineClient, domainId: string, grant?: string): Promise<string> {
  const { list } = await engine.read<{ list?: List<{ id: string }> }>(`domain/${domainId}/ruleset`, grant);
  return list?.[0]?.id ?? '';
}
