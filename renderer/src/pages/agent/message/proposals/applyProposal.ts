import type { ProposalBlockSpec } from '#bridge/agent.ts';
import { endsInPath } from '#common/endsInPath.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { currentMonthKey, defaultPeriodKey, monthBefore, parsePeriod } from '#common/period.ts';
import { RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { isRefusal } from '#page/api/errorKind.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { sharedScopes } from '#page/billParts/scope/sharedScopes.ts';
import { i18n } from '#page/config/i18n.ts';
import { recallJson, remember } from '#page/config/remembered.ts';

interface NewUnit {
  name: string;
  /** The name of another new one, above it; with further ones above that where several have this name. */
  parent?: string;
}

const problem = (key: string, values?: Record<string, string>) =>
  i18n.t(`agent:chat.confirmation.errors.${key}`, { ...values });

/** Paths of cost centres are written with "/" in between. */
const SLASH = /\s*\/\s*/g;

const TAG = 'tag::';

/**
 * The values that a dimension, or without one of that name a tag, has in a month's bill. The agent takes the name from what
 * the user says, often in other letters.
 */
async function valuesIn(month: string, accountId: string, dimension: string, grant?: string): Promise<string[]> {
  const { start, end } = parsePeriod(month);
  const period = { timePeriod: { start, end }, includes: { dimensions: [] } };
  const known = (await BillsService.listABillDims(accountId, period, grant)).data?.groupDimList ?? [];
  const isTag = dimension.startsWith(TAG);
  const name = isTag ? dimension.slice(TAG.length) : dimension;
  const dimensions = known.flatMap(({ groupBy: key, groups }) =>
    groups && !isTag ? { key, values: groups.filter(group => group.key).map(groupKeyLabel) } : [],
  );
  const all = [...dimensions, ...known.flatMap(({ tags }) => tags ?? [])];
  const found = all.find(({ key }) => key === name) ?? all.find(({ key }) => key.toLowerCase() === name.toLowerCase());
  return (found?.values ?? []).filter(Boolean);
}

/**
 * One for each value of this month's bill. In a month's first days, when most has no costs yet, those of the last one count,
 * too; and alone as long as there is no bill.
 */
async function unitsOfDimension(accountId: string, dimension: string): Promise<NewUnit[]> {
  const { accounts } = sharedScopes((await SharingService.listSharedTargets()).data);
  // Each share of an account may cover another part of it.
  const shares = accounts.flatMap(account => (account.accountId === accountId ? account.rbacAccessId : []));
  const grants = shares.length > 0 ? shares : [undefined];
  const month = currentMonthKey();
  for (const months of [new Set([month, defaultPeriodKey()]), [monthBefore(month)]]) {
    const reads = [...months].flatMap(each => grants.map(grant => valuesIn(each, accountId, dimension, grant)));
    const values = (await Promise.all(reads)).flat();
    if (values.length) return values.map(value => ({ name: value.replace(SLASH, '-') }));
  }
  throw new Error(problem('noDimensionValues', { account: accountId, dimension, month }));
}

/** Cost centres by their paths, such as "/Platform/Logging". */
async function readUnits(domainId: string): Promise<Map<string, string>> {
  const { data } = await BillsService.listUnits(domainId);
  return new Map((data?.list ?? []).map(({ id, name }) => [name, id]));
}

/** By the names that the engine gives them: tags often have a value twice, once with a blank behind it. */
const asStored = (units: readonly NewUnit[]): NewUnit[] =>
  units
    .map(({ name, parent }) => ({ name: name.trim(), ...(parent && { parent: parent.trim() }) }))
    .filter(({ name }) => name);

/**
 * Level by level, since one that is to stand below another needs its id. What is there already stays as it is; with `anyCase`
 * also what is only written in other letters, as when the user has asked for something below "corporate".
 */
async function createUnits(
  domainId: string,
  units: readonly NewUnit[],
  { anyCase, onCreated }: { anyCase: boolean; onCreated: () => void },
): Promise<void> {
  /** By their paths as proposed: where they stand. */
  const places = new Map<string, string>();
  const pathOf = (parent: string) => [...places.keys()].find(path => endsInPath(path, parent));
  let ids = await readUnits(domainId);
  const stored = [...ids.keys()];
  const alike = (place: string) =>
    anyCase ? stored.find(each => each.toLowerCase() === place.toLowerCase()) : undefined;
  for (let open = units; open.length > 0;) {
    const next = open.filter(({ parent }) => !parent || pathOf(parent));
    if (!next.length) throw new Error(problem('unitMissing', { name: open[0]!.name }));
    for (const { name, parent } of next) {
      const path = parent ? pathOf(parent)! : '';
      const above = places.get(path) ?? '';
      const parentId = above && ids.get(above);
      if (above && !parentId) throw new Error(problem('unitMissing', { name: parent! }));
      const proposed = `${above}/${name}`;
      const place = ids.has(proposed) ? proposed : (alike(proposed) ?? proposed);
      if (!ids.has(place)) {
        await BillsService.createUnit(domainId, { parentId: parentId ?? '', name, desc: '' });
        // The same name may come again.
        ids.set(place, '');
        onCreated();
      }
      places.set(`${path}/${name}`, place);
    }
    open = open.filter(unit => !next.includes(unit));
    if (open.length) ids = await readUnits(domainId);
  }
}

const MADE = 'qan.agent.proposals.made';
/**
 * Organisations that were made for a proposal, by its id. If a later step fails, the next try goes on with them, also
 * after a restart.
 */
const made = () => (recallJson(MADE) ?? {}) as Record<string, string>;
/** Before the engine has answered, the id is empty. */
const noteMade = (proposalId: string, domainId: string | undefined) =>
  remember(MADE, JSON.stringify({ ...made(), [proposalId]: domainId }));

/** Fails if somebody has made an organisation of this name since it was proposed. */
async function createDomain(proposalId: string, { name, desc = '' }: { name: string; desc?: string }): Promise<string> {
  const known = made()[proposalId];
  const domains = await BillsService.listDomains();
  // The user may have deleted what a failed try left.
  if (known && domains.some(domain => domain.id === known)) return known;
  const isBegun = known === '';
  let id = domains.find(domain => domain.name === name)?.id;
  if (id && !isBegun) throw new Error(problem('domainExists', { name }));
  if (!id) {
    noteMade(proposalId, '');
    try {
      id = (await BillsService.createDomain({ name, desc })).data?.domain?.id;
    } catch (error) {
      // Without an answer nobody knows whether it was made.
      if (isRefusal(error)) noteMade(proposalId, undefined);
      throw error;
    }
  }
  if (!id) throw new Error(problem('domainMissing'));
  noteMade(proposalId, id);
  return id;
}

/** Writes what the user has confirmed. `openDomainId`: the organisation that the page shows, if it shows one. */
export async function applyProposal(
  { proposalId, apply }: Pick<ProposalBlockSpec, 'proposalId' | 'apply'>,
  openDomainId: string | undefined,
): Promise<void> {
  let hasCreated = false;
  try {
    if (!apply) throw new Error(problem('allocationRequired'));
    if (apply.kind === 'allocation' && apply.accounts.length) throw new Error(problem('defaultRules'));
    if (!apply.newDomain && !openDomainId) throw new Error(problem('openDomain'));
    // Read and checked first: otherwise nothing is created.
    const units = asStored(
      apply.kind === 'allocation' ? (apply.newUnits ?? []) : await unitsOfDimension(apply.accountId, apply.dimension),
    );
    const wrong = units.find(({ name }) => name.includes('/'));
    if (wrong) throw new Error(problem('slash', { name: wrong.name }));
    const domainId = apply.newDomain ? await createDomain(proposalId, apply.newDomain) : openDomainId!;
    hasCreated = !!apply.newDomain;
    // Values of a dimension may differ in their letters alone.
    const anyCase = apply.kind === 'allocation';
    if (units.length) await createUnits(domainId, units, { anyCase, onCreated: () => (hasCreated = true) });
  } catch (error) {
    if (error instanceof RemoteReadOnlyError) throw new Error(problem('readOnly'), { cause: error });
    if (!hasCreated) throw error;
    throw new Error(problem('partial', { message: errorMessage(error) || String(error) }), { cause: error });
  }
}
