import type { Dimension, List } from '#common/billRecords.ts';
import { type VTagMappingGroup, VtService } from '#page/api/VtService.ts';
import { planAssign } from './planAssign.ts';

interface Assignment {
  /** As just read. */
  groups: readonly VTagMappingGroup[];
  keyId: string;
  accountId: string;
  /** The value of each unit, "" for none. */
  draft: ReadonlyMap<string, string>;
  valueName: (valueId: string) => string;
  month: string;
  /** The units are combinations of dimensions, which the engine knows only by these. */
  byDimList: boolean;
  unitDims: (mrn: string) => List<Dimension> | undefined;
}

/** Gives units their values, and tells which groups were written. */
export async function assignUnits({
  groups,
  keyId,
  accountId,
  draft,
  valueName,
  month,
  byDimList,
  unitDims,
}: Assignment): Promise<string[]> {
  const written: string[] = [];
  for (const step of planAssign(groups, accountId, draft, valueName)) {
    if ('remove' in step) {
      await VtService.deleteVTagMappingGroup(step.remove);
      continue;
    }
    const { save, mrns } = step;
    const units = mrns.flatMap(id => {
      const dimList = unitDims(id);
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
