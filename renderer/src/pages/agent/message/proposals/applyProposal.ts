import type { ProposalBlockSpec } from '#bridge/agent.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { currentMonthKey, parsePeriod } from '#common/period.ts';
import { RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { i18n } from '#page/config/i18n.ts';

interface NewUnit {
  name: string;
  /** The name of another new one, above it. */
  parent?: string;
}

const problem = (key: string, values?: Record<string, string>) =>
  i18n.t(`agent:chat.confirmation.errors.${key}`, { ...values });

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
  return names.map(name => ({ name }));
}

/** Cost centres by their paths, such as "/Platform/Logging". */
async function readUnits(domainId: string): Promise<Map<string, string>> {
  const { data } = await BillsService.listUnits(domainId);
  return new Map((data?.list ?? []).map(({ id, name }) => [name, id]));
}

/** A "/" stands between the names of a path; tags often have a value twice, once with a blank behind it. */
const asStored = (name: string) => name.trim().replace(/\s*\/\s*/g, '-');

/** Level by level, since one that is to stand below another needs its id. What is there already stays as it is. */
async function createUnits(domainId: string, units: readonly NewUnit[], onCreated: () => void): Promise<void> {
  const paths = new Map([['', '']]);
  let ids = await readUnits(domainId);
  for (let open = units; open.length > 0;) {
    const next = open.filter(({ parent = '' }) => paths.has(parent));
    if (!next.length) throw new Error(problem('unitMissing', { name: open[0]!.name }));
    for (const { name, parent = '' } of next) {
      const above = paths.get(parent)!;
      const path = `${above}/${name}`;
      const parentId = above && ids.get(above);
      if (above && !parentId) throw new Error(problem('unitMissing', { name: parent }));
      if (!ids.has(path)) {
        await BillsService.createUnit(domainId, { parentId: parentId ?? '', name, desc: '' });
        // The same name may come again.
        ids.set(path, '');
        onCreated();
      }
      paths.set(name, path);
    }
    open = open.filter(unit => !next.includes(unit));
    if (open.length) ids = await readUnits(domainId);
  }
}

/** Organisations that were made for a proposal, by its id. If a later step fails, the next try goes on with them. */
const made = new Map<string, string>();

async function createDomain(proposalId: string, { name, desc = '' }: { name: string; desc?: string }): Promise<string> {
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
    // Read first: if that fails, nothing is created.
    const asked =
      apply.kind === 'allocation' ? (apply.newUnits ?? []) : await unitsOfDimension(apply.accountId, apply.dimension);
    const units = asked
      .map(({ name, parent = '' }) => ({ name: asStored(name), parent: asStored(parent) }))
      .filter(({ name }) => name);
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
