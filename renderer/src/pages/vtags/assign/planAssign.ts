import type { VTagMappingGroup } from '#page/api/VtService.ts';

type SavedGroup = Pick<VTagMappingGroup, 'groupId' | 'groupName' | 'valId' | 'includes'>;

export type AssignOp = { remove: string } | { save: SavedGroup; mrns: string[] };

/**
 * What has to be written so that an account's units get new values. `draft` has the value of each unit, "" for none.
 * Groups that go by a condition stay as they are.
 */
export function planAssign(
  groups: readonly VTagMappingGroup[],
  accountId: string,
  draft: ReadonlyMap<string, string>,
  valueName: (valueId: string) => string,
): AssignOp[] {
  const own = groups
    .filter(group => group.accountId === accountId && group.mrns?.length)
    .map(group => ({ group, before: group.mrns!, after: group.mrns!.filter(mrn => !draft.has(mrn)) }));
  const added = new Map<string, string[]>();
  for (const [mrn, valueId] of draft) {
    if (!valueId) continue;
    const units = own.find(({ group }) => group.valId === valueId)?.after ?? added.get(valueId);
    if (units) units.push(mrn);
    else added.set(valueId, [mrn]);
  }

  // A unit leaves its old group before another one takes it.
  const losing: AssignOp[] = [];
  const gaining: AssignOp[] = [];
  for (const { group, before, after } of own) {
    const known = new Set(before);
    if (after.length === before.length && after.every(mrn => known.has(mrn))) continue;
    if (after.length === 0) losing.push({ remove: group.groupId });
    else (after.length < before.length ? losing : gaining).push({ save: group, mrns: after });
  }
  for (const [valId, mrns] of added) {
    gaining.push({ save: { groupId: '', groupName: valueName(valId), valId, includes: { dimensions: [] } }, mrns });
  }
  return [...losing, ...gaining];
}
