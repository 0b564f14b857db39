import type { Dimension, List } from '#common/billRecords.ts';
import { changedSince } from '#page/api/changeStored.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { qk } from '#page/api/queryKeys.ts';
import { VtService } from '#page/api/VtService.ts';
import { changeInSteps } from '#page/components/changeInSteps.ts';
import { readAccountGroups, rereadValues, valuesIn } from '../useVTagGroups.ts';
import { assignUnits } from './assignUnits.ts';
import { waitApplied } from './waitApplied.ts';

interface ValueChange {
  keyId: string;
  accountId: string;
  /** YYYY-MM */
  month: string;
  byDimList: boolean;
  units: readonly string[];
  /** Of units that have been on show. */
  dims: Record<string, List<Dimension>>;
  /** "" for none. */
  valueId: string;
  /** What each unit was shown with, "" for nothing. */
  seen: Record<string, string>;
  /** Which unit had which in a list: noted before the first write. */
  before?: Record<string, string>;
}

/** Gives units of an account one value. They leave their old ones first. */
export const valueChange = changeInSteps('vtags.values', {
  goesOn: true,
  async finish(work: ValueChange, keep) {
    const { keyId, accountId, units, valueId, seen } = work;
    const shown = new Set(Object.values(seen));
    const names = await readNames(keyId);
    let groups = await readAccountGroups(keyId, accountId);
    const conditions = groups.filter(({ mrns, valId }) => !mrns?.length && shown.has(valId));
    for (const { groupId } of conditions) await VtService.materializeVTagMappingGroup({ groupId });
    if (conditions.length > 0) groups = await readAccountGroups(keyId, accountId);
    const now = valuesIn(groups);
    let { before } = work;
    if (!before) {
      // What a colleague has given since isn't replaced unseen.
      if (units.some(mrn => now.has(mrn) && now.get(mrn) !== seen[mrn])) throw changedSince();
      before = Object.fromEntries(units.flatMap(mrn => (now.has(mrn) ? [[mrn, now.get(mrn)!]] : [])));
      keep({ ...work, before });
    }
    // After a cut others may have given some of them another value.
    const open = units.filter(mrn => !now.has(mrn) || now.get(mrn) === before[mrn]);
    const draft = new Map(open.map(mrn => [mrn, valueId]));
    const written = await assignUnits(work, groups, draft, id => names.get(id) ?? '');
    // One whose answer was lost is known only by its units.
    const given = new Set(units);
    const outcome = await waitApplied(
      keyId,
      accountId,
      ({ groupId, mrns }) => written.includes(groupId) || !!mrns?.some(mrn => given.has(mrn)),
    );
    // What has been read since the write may tell of the time before the engine had applied it.
    await rereadValues();
    return outcome;
  },
  async takeBack(work) {
    const { keyId, accountId, units, valueId, before } = work;
    if (before) {
      const names = await readNames(keyId);
      const groups = await readAccountGroups(keyId, accountId);
      const now = valuesIn(groups);
      const draft = new Map<string, string>();
      for (const mrn of units) {
        const id = before[mrn] ?? '';
        if ((now.get(mrn) ?? valueId) === valueId && (id === '' || names.has(id))) draft.set(mrn, id);
      }
      await assignUnits(work, groups, draft, id => names.get(id) ?? '');
    }
    // Somebody may have changed values or method meanwhile.
    await Promise.all([rereadValues(), queryClient.invalidateQueries({ queryKey: qk.accounts.list() })]);
  },
});

/** Of the values that a key has at this moment, by id. */
async function readNames(keyId: string): Promise<Map<string, string>> {
  const tags = (await VtService.listVTags()).data?.list ?? [];
  return new Map(tags.find(tag => tag.keyId === keyId)?.values?.map(({ id, value }) => [id, value]));
}
