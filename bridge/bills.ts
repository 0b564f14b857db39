import { z } from 'zod';
import type { FileResult } from './results.ts';
import { push, request, returns } from './table.ts';

const untaggedCsvExport = z.looseObject({
  accountId: z.string(),
  body: z.unknown().optional(),
  /** The grant through which another user's account is read. */
  rbacAccessId: z.string().optional(),
});
export type UntaggedCsvExport = z.infer<typeof untaggedCsvExport>;

const billExcelExport = z.object({
  method: z.enum(['GET', 'POST']),
  path: z.string(),
  body: z.unknown().optional(),
  headers: z.record(z.string(), z.string()).optional(),
  defaultFilename: z.string().optional(),
  dialogTitle: z.string().optional(),
});
export type BillExcelExport = z.infer<typeof billExcelExport>;

const externalFile = z.object({
  url: z.string(),
  defaultFilename: z.string().optional(),
  dialogTitle: z.string().optional(),
});
export type ExternalFile = z.infer<typeof externalFile>;

export type UploadResult = { ok: true; fileName: string } | { ok: false; canceled?: true; error?: string };

export interface UploadProgress {
  /** Bytes of the file sent so far. */
  loaded: number;
  /** The file's size in bytes. */
  total: number;
  /** The whole file is sent and the engine works on it. */
  processing: boolean;
}

export const bills = {
  exportUntaggedCsv: request('bills:export-untagged-csv', [untaggedCsvExport], returns<FileResult>()),
  exportBillExcel: request('bills:export-bill-excel', [billExcelExport], returns<FileResult>()),
  downloadExternalFile: request('bills:download-external-file', [externalFile], returns<FileResult>()),
  uploadRawBill: request('bills:upload-raw-bill', [z.string()], returns<UploadResult>()),
  /** Reaches only the page that started the upload. */
  onUploadProgress: push<UploadProgress & { accountId: string }>('bills:upload-raw-bill-progress'),
};
