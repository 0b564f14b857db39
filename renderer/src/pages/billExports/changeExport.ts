import { withWholeOwners } from '#common/secretFields.ts';
import { type BillExportDraft, BillExportService } from '#page/api/BillExportService.ts';
import { changeStored } from '#page/api/changeStored.ts';
import { qk } from '#page/api/queryKeys.ts';
import { withOwnChanges } from '#page/api/withOwnChanges.ts';
import { BUCKET_SECRETS, exportDraft } from './exportDraft.ts';

/** Others may have linked accounts to the bucket since it was read, or replaced its key. */
export const changeExport = (id: string, before: BillExportDraft, after: BillExportDraft) =>
  changeStored(
    [...qk.billExport.list(), id],
    async () => (await BillExportService.listBillExport()).data?.billExportList?.find(each => each.id === id),
    found => {
      const stored = exportDraft(found);
      const fields = Object.keys(after) as (keyof BillExportDraft)[];
      const own = Object.fromEntries(
        fields.filter(name => after[name] !== before[name]).map(name => [name, after[name]]),
      );
      const accountIds = withOwnChanges(each => each, before.accountIds, after.accountIds, stored.accountIds);
      return {
        ...stored,
        ...withWholeOwners(own, after, BUCKET_SECRETS),
        accountIds,
      };
    },
    request => BillExportService.updateBillExport(id, request),
  );
