/*
 * Turns a domain's unit and mount records into one nested tree and offers ways to walk it. treeOf
 * loads both kinds and nests them by parent id; the other functions work on the finished nodes
 * without further queries. Units nest to any depth, while mounts are leaves.
 */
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
  // Results keep the order of the mounts, so the index used below pairs each mount with its
  // source.
  const sources = await Promise.all(
    mounts.map(({ data }) =>
      data.unitIdRemote
        ? findRecord(queries, 'unit', data.unitIdRemote)
        : findRecord(queries, 'domain', data.domainIdRemote),
    ),
  );
  const byParent = Map.groupBy(units, ({ data }) => data.parentId);
  // The path starts empty though the root is named "/": a top unit becomes "/Commerce", not
  // "//Commerce". Units whose parent isn't reached from the root stay out of the tree.
  const below = (parentId: string, path: string): Pick<UnitNode, 'children' | 'mounts'> => ({
    children: (byParent.get(parentId) ?? []).map(({ id, data }) => {
      const fullName = `${path}/${data.name}`;
      return { id, shortName: data.name, fullName, ...below(id, fullName) };
    }),
    mounts: mounts.flatMap(({ id, data }, index) => {
      if (data.parentId !== parentId) return [];
      const source = sources[index];
      const shortName = data.nameOverride || (source?.data.name ?? '');
      return [{ id: mountNode(id), shortName, fullName: `${path}/${shortName}`, mountPoint: { id, broken: !source } }];
    }),
  });
  return { id: domain.id, shortName: domain.data.name, fullName: '/', ...below('', '') };
}

export const mountNode = (mountId: string) => `mount-${mountId}`;

/** A node and all below it, without mounts. */
export function flat(node: UnitNode): { id: string; name: string }[] {
  return [{ id: node.id, name: node.fullName }, ...(node.children ?? []).flatMap(flat)];
}

/** A node and all below it, mounts included. */
export function everyNode(node: UnitNode): UnitNode[] {
  // Mounts need no recursion, since treeOf gives them neither children nor mounts.
  return [node, ...(node.children ?? []).flatMap(everyNode), ...(node.mounts ?? [])];
}

export function nodeIn(node: UnitNode, id: string): UnitNode | undefined {
  return everyNode(node).find(below => below.id === id);
}
