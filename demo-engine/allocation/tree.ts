import { namedUnits, partOfPath } from '#common/namedUnits.ts';
import type { Queries } from '../database.ts';
import { findRecord, listRecords, type Stored } from '../records.ts';

export type UnitNode = {
  id: string;
  shortName: string;
  fullName: string;
  children?: UnitNode[];
  mounts?: UnitNode[];
  mountPoint?: { id: string; broken: boolean };
};

/** The whole organisation; its root has the organisation's own id. */
export async function treeOf(queries: Queries, domain: Stored<'domain'>): Promise<UnitNode> {
  const having = { domainId: domain.id };
  const [units, mounts] = await Promise.all([
    listRecords(queries, 'unit', { having }),
    listRecords(queries, 'mount', { having }),
  ]);
  const mounted = await Promise.all(
    mounts.map(async ({ id, data: { nameOverride, domainIdRemote, unitIdRemote, parentId } }) => {
      const [owner, path] = await Promise.all([
        findRecord(queries, 'domain', domainIdRemote),
        pathOf(queries, unitIdRemote),
      ]);
      const source = unitIdRemote ? path.at(-1) : owner?.data.name;
      const name = nameOverride || (source ?? '');
      return { id, parentId, name, owner, above: path.slice(0, -1), broken: source === undefined };
    }),
  );
  const byParent = Map.groupBy(units, ({ data }) => data.parentId);
  const below = (parentId: string, path: string): Pick<UnitNode, 'children' | 'mounts'> => {
    const children = byParent.get(parentId) ?? [];
    const beside = mounted.filter(mount => mount.parentId === parentId);
    const names = [...children.map(({ data }) => data.name), ...beside.map(({ name }) => name)];
    /** Each company of a group may have its "IT", and each brand of one company its "North". */
    const placeOf = ({ name, owner, above }: (typeof beside)[number]) => {
      const related = beside.filter(mount => mount.name === name && mount.owner?.id === owner?.id);
      const isTold = related.length === names.filter(other => other === name).length && above.length > 0;
      return [...(isTold ? [] : [owner?.data.name]), ...(related.length > 1 ? above : [])].filter(Boolean).join(' · ');
    };
    return {
      children: children.map(({ id, data }) => {
        const fullName = `${path}/${data.name}`;
        return { id, shortName: data.name, fullName, ...below(id, fullName) };
      }),
      mounts: beside.map(mount => {
        const { id, name, broken } = mount;
        const isTwin = names.indexOf(name) !== names.lastIndexOf(name);
        const place = isTwin && placeOf(mount);
        const shortName = place ? `${name} (${place})` : name;
        return {
          id: mountNode(id),
          shortName,
          fullName: `${path}/${partOfPath(shortName)}`,
          mountPoint: { id, broken },
        };
      }),
    };
  };
  return { id: domain.id, shortName: domain.data.name, fullName: '/', ...below('', '') };
}

/** The names of a cost centre and of those that it lies in, the topmost first. */
export async function pathOf(queries: Queries, unitId: string): Promise<string[]> {
  const unit = unitId ? await findRecord(queries, 'unit', unitId) : undefined;
  return unit ? [...(await pathOf(queries, unit.data.parentId)), unit.data.name] : [];
}

export const mountNode = (mountId: string) => `mount-${mountId}`;

/** A node and all below it, without mounts. */
export function flat(node: UnitNode): { id: string; name: string }[] {
  return [{ id: node.id, name: node.fullName }, ...(node.children ?? []).flatMap(flat)];
}

/** What a cost centre is called among all of its organisation: each department may have its "Finance". */
export async function unitNameOf(
  queries: Queries,
  domain: Stored<'domain'>,
  unitId: string,
): Promise<string | undefined> {
  return namedUnits(flat(await treeOf(queries, domain))).find(({ id }) => id === unitId)?.shortName;
}

/** A node and all below it, mounts included. */
export function everyNode(node: UnitNode): UnitNode[] {
  return [node, ...(node.children ?? []).flatMap(everyNode), ...(node.mounts ?? [])];
}

export function nodeIn(node: UnitNode, id: string): UnitNode | undefined {
  return everyNode(node).find(below => below.id === id);
}
