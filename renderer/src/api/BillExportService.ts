import type { FileResult } from '#bridge/results.ts';
import { pathTo } from '#common/pathTo.ts';
import type { List } from '#common/billRecords.ts';
import { i18n } from '../config/i18n.ts';
import { query, put, read, remove, withQuery, write } from './engineCalls.ts';

/** A bucket of the user's own, and the accounts whose raw bill files the engine writes into it. */
export interface BillExportDraft {
  name: string;
  /** A provider type code. */
  provider: string;
  accessKey: string;
  secretKey: string;
  region: string;
  bucket: string;
  filePrefix: string;
  folderName: string;
  accountIds: string[];
}

export interface BillExportConfig extends Omit<BillExportDraft, 'accountIds'> {
  id: string;
  accountIds?: List<string>;
}

export interface BillExportFile {
  /** The object's whole key. */
  key: string;
  shortKey?: string;
  billExportId: string;
  storageClass?: string;
  /** In bytes. */
  size: number | string;
  lastModified?: string;
  eTag?: string;
}

interface FilePageRequest {
  pageCount: number;
  nextToken: string;
  prefix: string;
  accountId: string;
}

type Stored = { billExport?: BillExportConfig };

const ROOT = '/v1/qan/export/bill';

export const BillExportService = {
  createBillExport: (req: Omit<BillExportDraft, 'accountIds'>) => put<Stored>(ROOT, req),
  updateBillExport: (exportId: string, req: BillExportDraft) => write<Stored>(pathTo`${ROOT}/${exportId}`, req),
  /** Those that an account exports into; without one all of them. */
  listBillExport: (accountId = '') => read<{ billExportList?: List<BillExportConfig> }>(withQuery(ROOT, { accountId })),
  /** The files in the bucket stay. */
  deleteBillExport: (exportId: string) => remove(pathTo`${ROOT}/${exportId}`),
  /** An answer without a token is the last one. */
  listBillExportFiles: (exportId: string, req: FilePageRequest) =>
    query<{ billExportFileList?: List<BillExportFile>; nextToken?: string | null }>(
      pathTo`${ROOT}/${exportId}/files`,
      req,
    ),
  getBillExportFileUrl: (exportId: string, fileKey: string) =>
    read<{ url?: string }>(withQuery(pathTo`${ROOT}/${exportId}/files/url`, { fileKey })),
  /** Throws when the engine gives no address; what goes wrong after that stands in the answer. */
  async downloadBillExportFile(exportId: string, fileKey: string, defaultFilename: string): Promise<FileResult> {
    const { data } = await BillExportService.getBillExportFileUrl(exportId, fileKey);
    return window.qan.bills.downloadExternalFile({
      url: data?.url ?? '',
      dialogTitle: i18n.t('bills:download.saveRawBill'),
      defaultFilename,
    });
  },
};
