import type { Dimension, List } from '#common/billRecords.ts';
import { type VTagMappingGroup, VtService } from '#page/api/VtService.ts';
import { planAssign } from './planAssign.ts';

interface Place {
  keyId: string;
  accountId: string;
  month: string;
  /** The units are combinations of dimensions, which the engine knows only by these. */
  byDimList: boolean;
  /** As far as they are known, by unit. */
  dims: Record<string, List<Dimension>>;
}

/**
 * Gives units their values, and tells which groups were written. `groups` are as just read; `draft` has the value of each
 * unit, "" for none.
 */
export async function assignUnits(
  { keyId, accountId, month, byDimList, dims }: Place,
  groups: readonly VTagMappingGroup[],
  draft: ReadonlyMap<string, string>,
  valueName: (valueId: string) => string,
): Promise<string[]> {
  const written: string[] = [];
  for (const step of planAssign(groups, accountId, draft, valueName)) {
    if ('remove' in step) {
      await VtService.deleteVTagMappingGroup(step.remove);
      continue;
    }
    const { save, mrns } = step;
    const units = mrns.flatMap(id => {
      const dimList = dims[id];
      return dimList ? [{ id, dimList }] : [];
    });
    const { data } = await VtService.updateVTagMappingGroup({
      id: save.groupId,
      name: save.groupName,
      month,
      keyId,
      valId: save.valId,
      accountId,
      includes: save.includes ?? { dimensions: [] },
      mrns,
      overrideExisting: true,
      inline: true,
      byDimList,
      ...(byDimList && { units }),
    });
    if (data?.groupId) written.push(data.groupId);
  }
  return written;
}
