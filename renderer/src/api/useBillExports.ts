import { type BillExportConfig, BillExportService } from './BillExportService.ts';
import { qk } from './queryKeys.ts';
import { type AsyncData, useAsyncData } from './useAsyncData.ts';

const NONE: readonly BillExportConfig[] = [];

export interface BillExports extends Omit<AsyncData<unknown>, 'data'> {
  /** Empty until they are read: `cause` tells whether that failed. */
  exports: readonly BillExportConfig[];
  /** They were read at least once. */
  known: boolean;
}

/** The buckets that an account exports its raw bills into; for "" those of the whole workspace. */
export function useBillExports(accountId: string): BillExports {
  const read = useAsyncData(() => BillExportService.listBillExport(accountId), [accountId], {
    name: qk.billExport.list(),
  });
  return { ...read, exports: read.data?.data?.billExportList ?? NONE, known: read.data !== null };
}
