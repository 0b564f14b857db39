import type { VTagKeyMode } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { type VTagMappingGroup, VtService } from '#page/api/VtService.ts';
import { changeInSteps } from '#page/components/changeInSteps.ts';
import { modeOf } from '../modeOf.ts';
import { readAccountGroups } from '../useVTagGroups.ts';

interface ModeChange {
  keyId: string;
  accountId: string;
  /** YYYY-MM */
  month: string;
  next: VTagKeyMode;
  /** What the account had, noted before the first of it goes. */
  groups?: readonly VTagMappingGroup[];
}

/** Another method begins anew: the values given by the old one go first. */
export const modeChange = changeInSteps('vtags.mode', {
  async finish(change: ModeChange, keep) {
    const { keyId, accountId, next } = change;
    for (const { groupId, mrns } of await readAccountGroups(keyId, accountId)) {
      // Only a list of units could be written again.
      if (!mrns?.length) await VtService.materializeVTagMappingGroup({ groupId });
    }
    const groups = await readAccountGroups(keyId, accountId);
    keep({ ...change, groups });
    for (const { groupId } of groups) await VtService.deleteVTagMappingGroup(groupId);
    await VtService.setVTagKeyMode(accountId, keyId, next);
  },
  async takeBack({ keyId, accountId, month, next, groups = [] }) {
    const { data } = await AccountService.getProvAccount(accountId);
    // The switch has worked although its answer was lost.
    if (modeOf(data?.account ?? undefined, keyId) === next) return;
    const left = new Set((await readAccountGroups(keyId, accountId)).flatMap(({ mrns }) => mrns ?? []));
    for (const { groupName, valId, includes, mrns } of groups) {
      if (!mrns?.length || mrns.every(mrn => left.has(mrn))) continue;
      await VtService.updateVTagMappingGroup({
        id: '',
        name: groupName,
        month,
        keyId,
        valId,
        accountId,
        includes: includes ?? { dimensions: [] },
        mrns,
        overrideExisting: true,
        inline: true,
        byDimList: next === 'resource',
      });
    }
  },
});
