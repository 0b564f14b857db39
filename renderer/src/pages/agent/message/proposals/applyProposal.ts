import type { ProposalBlockSpec } from '#bridge/agent.ts';
import { endsInPath } from '#common/endsInPath.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { currentMonthKey, parsePeriod } from '#common/period.ts';
import { RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { i18n } from '#page/config/i18n.ts';

interface NewUnit {
  name: string;
  /** The name of another new one, above it; with further ones above that where several have this name. */
  parent?: string;
}

const problem = (key: string, values?: Record<string, string>) =>
  i18n.t(`agent:chat.confirmation.errors.${key}`, { ...values });

/** Paths of cost centres are written with "/" in between. */
const SLASH = /\s*\/\s*/g;

/** One for each value that the dimension, or else the tag of that key, has in this month's bill. */
async function unitsOfDimension(accountId: string, dimension: string): Promise<NewUnit[]> {
  const month = currentMonthKey();
  const { start, end } = parsePeriod(month);
  const { data } = await BillsService.listABillDims(accountId, {
    timePeriod: { start, end },
    includes: { dimensions: [] },
  });
  const known = data?.groupDimList ?? [];
  const groups = known.find(({ groupBy }) => groupBy === dimension)?.groups;
  const tag = known.flatMap(({ tags }) => tags ?? []).find(({ key }) => key === dimension.replace(/^tag::/, ''));
  const names = groups ? groups.filter(({ key }) => key).map(groupKeyLabel) : (tag?.values ?? []).filter(Boolean);
  if (!names.length) throw new Error(problem('noDimensionValues', { account: accountId, dimension, month }));
  return names.map(name => ({ name: name.replace(SLASH, '-') }));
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

/** Level by level, since one that is to stand below another needs its id. What is there already stays as it is. */
async function createUnits(domainId: string, units: readonly NewUnit[], onCreated: () => void): Promise<void> {
  const paths: string[] = [];
  const pathOf = (parent: string) => paths.find(path => endsInPath(path, parent));
  let ids = await readUnits(domainId);
  for (let open = units; open.length > 0;) {
    const next = open.filter(({ parent }) => !parent || pathOf(parent));
    if (!next.length) throw new Error(problem('unitMissing', { name: open[0]!.name }));
    for (const { name, parent } of next) {
      const above = parent ? pathOf(parent)! : '';
      const path = `${above}/${name}`;
      const parentId = above && ids.get(above);
      if (above && !parentId) throw new Error(problem('unitMissing', { name: parent! }));
      if (!ids.has(path)) {
        await BillsService.createUnit(domainId, { parentId: parentId ?? '', name, desc: '' });
        // The same name may come again.
        ids.set(path, '');
        onCreated();
      }
      paths.push(path);
    }
    open = open.filter(unit => !next.includes(unit));
    if (open.length) ids = await readUnits(domainId);
  }
}

/** Organisations that were made for a proposal, by its id. If a later step fails, the next try goes on with them. */
const made = new Map<string, string>();

/** Fails if somebody has made an organisation of this name since it was proposed. */
async function createDomain(proposalId: string, { name, desc = '' }: { name: string; desc?: string }): Promise<string> {
  const known = await BillsService.listDomains();
  if (known.some(domain => domain.name === name)) throw new Error(problem('domainExists', { name }));
  const { data } = await BillsService.createDomain({ name, desc });
  const id = data?.domain?.id;
  if (!id) throw new Error(problem('domainMissing'));
  made.set(proposalId, id);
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
    const domainId = apply.newDomain
      ? (made.get(proposalId) ?? (await createDomain(proposalId, apply.newDomain)))
      : openDomainId!;
    hasCreated = !!apply.newDomain;
    if (units.length) await createUnits(domainId, units, () => (hasCreated = true));
  } catch (error) {
    if (error instanceof RemoteReadOnlyError) throw new Error(problem('readOnly'), { cause: error });
    if (!hasCreated) throw error;
    throw new Error(problem('partial', { message: errorMessage(error) || String(error) }), { cause: error });
  }
}
