// Files that the engine makes, saved where the user wants them.
import type { Dispatcher } from 'undici';
import type { ApiResponse } from '#bridge/api.ts';
import type { BillExcelExport, ExternalFile, UntaggedCsvExport } from '#bridge/bills.ts';
import type { FileResult } from '#bridge/results.ts';
import type { FileFilter } from '#shell/index.ts';
import { pathTo } from '#common/pathTo.ts';
import { failureText } from '#common/failureText.ts';
import { getActiveWorkspace } from '../../workspace/workspaceStore.ts';
import { exchange } from '../apiProxy.ts';
import { resolveTarget } from '../engineTarget.ts';
import { addressOf, envelopeOf, NOT_THE_ENGINE, readAnswer, readEngineAnswer } from '../fetchApi.ts';
import { getDispatcher } from '../transport/dispatchers.ts';
import { explainFailure } from '../transport/routeErrors.ts';
import { baseName } from './dispositionFilename.ts';
import { type Download, receive, saveDownload, withDownloadFolder } from './saveDownload.ts';

const ACCOUNT_DOWNLOAD_PATH = '/v1/qan/prov/account/download';
const DEFAULT_EXPORT_FILENAME = 'accounts.yaml';

const YAML: FileFilter = { name: 'YAML', extensions: ['yaml', 'yml'] };
const CSV: FileFilter = { name: 'CSV', extensions: ['csv'] };
const EXCEL: FileFilter = { name: 'Excel', extensions: ['xlsx'] };
const ALL_FILES: FileFilter = { name: 'All files', extensions: ['*'] };

/**
 * Goes by what follows the last dot, in lower case: "a.CSV" gives "csv" and so CSV. A name without
 * a dot is taken whole, so "download" falls through to Excel like any ending not listed here.
 */
function filterFor(name: string): FileFilter {
  const extension = name.split('.').at(-1)!.toLowerCase();
  if (extension === 'yaml' || extension === 'yml') return YAML;
  return extension === 'csv' ? CSV : EXCEL;
}

/**
 * The first four fields describe the call, the rest the save dialog. The filters are a function
 * because the name they depend on may come from the answer's headers.
 */
interface EngineFile {
  method: 'GET' | 'POST';
  path: string;
  body?: unknown;
  headers?: Record<string, string>;
  title: string;
  defaultName: string;
  filters: (name: string) => FileFilter[];
}

/**
 * Receives the whole answer first and opens the dialog only if it holds a file. Failures come back
 * as a result with "ok: false", so the page needs no handling of rejections for them.
 */
async function saveEngineFile({ title, defaultName, filters, ...call }: EngineFile): Promise<FileResult> {
  const { workspace, baseUrl, error } = resolveTarget();
  if (!baseUrl) return { ok: false, error: `${error}; export unavailable` };
  try {
    return await withDownloadFolder<FileResult>(async folder => {
      const transfer = { receive: (response: Dispatcher.ResponseData) => receive(response, folder) };
      const answer = await exchange({ ...call, auth: true }, transfer, { workspaceId: workspace.id });
      if (!isFile(answer)) return { ok: false, error: whyNoFile(answer) };
      const name = answer.filename || defaultName;
      // The callback's promise settles only when the saving is over, so the folder stays in use
      // until the user has answered the dialog.
      return saveDownload(answer, title, name, filters(name));
    });
  } catch (failure) {
    // A connection that can't be made ends here, and so does a chosen folder that doesn't exist.
    return { ok: false, error: failureText(failure) };
  }
}

/** The engine's refusals may come with status 200; what is said in JSON is no file. */
function isFile(answer: Download | ApiResponse): answer is Download {
  // Only a download has "file"; an API response without it is already an answer in words.
  if (!('file' in answer) || answer.status >= 400 || answer.isWebPage) return false;
  const { status, type, pieces } = answer;
  // Other types pass without a look inside, and so does JSON of which there are no pieces to read.
  if (!type.includes('json') || pieces.length === 0) return true;
  // An envelope such as {"code":5} parses to an object and is refused. Since typeof null is
  // "object" too, null data is no file either.
  return typeof readAnswer({ status, text: Buffer.concat(pieces).toString() }).data !== 'object';
}

/**
 * The most telling reason wins: the engine's message, then the HTTP status, then the code. Status
 * 500 with an empty body gives "Export failed (HTTP 500)"; {"code":0} gives the last text, as 0 is
 * no failure code.
 */
function whyNoFile(answer: Download | ApiResponse): string {
  if ('file' in answer && answer.isWebPage) return NOT_THE_ENGINE;
  const { status, data } = 'file' in answer ? readEngineAnswer(answer) : answer;
  const { code, error } = envelopeOf(data);
  if (error?.message) return error.message;
  if (status >= 400) return `Export failed (HTTP ${status})`;
  return code ? `Export failed (code ${code})` : 'The engine sent no file';
}

export const handleExportAccountsYaml = (): Promise<FileResult> =>
  saveEngineFile({
    method: 'GET',
    path: ACCOUNT_DOWNLOAD_PATH,
    title: 'Export cloud accounts',
    defaultName: DEFAULT_EXPORT_FILENAME,
    filters: () => [YAML, ALL_FILES],
  });

/**
 * The account's id is escaped as one path segment, "acc/1" becoming "acc%2F1". Without a grant the
 * spread adds nothing, so the header is absent rather than empty.
 */
export const handleExportUntaggedCsv = ({ accountId, body, rbacAccessId }: UntaggedCsvExport): Promise<FileResult> =>
  saveEngineFile({
    method: 'POST',
    path: pathTo`/v1/qan/prov/account/${accountId}/bills/untagged-resource-csv`,
    body,
    ...(rbacAccessId && { headers: { 'X-Rbac-Access-ID': rbacAccessId } }),
    title: 'Export untagged resources',
    defaultName: 'untagged-resource-list.csv',
    filters: () => [CSV, ALL_FILES],
  });

export const handleExportBillExcel = (params: BillExcelExport): Promise<FileResult> =>
  saveEngineFile({
    ...params,
    title: params.dialogTitle ?? '',
    defaultName: params.defaultFilename || 'download',
    // The name here is the one finally proposed, so a file name in the answer also decides the
    // filter.
    filters: name => [filterFor(name), ALL_FILES],
  });

/** A file at an address that the engine handed out. It gets no session: it may lie anywhere. */
export async function handleDownloadExternalFile(params: ExternalFile): Promise<FileResult> {
  if (!params.url) return { ok: false, error: 'Download URL is empty' };
  try {
    // A malformed address throws here, inside the try, and becomes an ordinary failure.
    const { headers, ...address } = addressOf(new URL(params.url));
    const dispatcher = await getDispatcher(getActiveWorkspace());
    return await withDownloadFolder(async folder => {
      // The request goes straight to the dispatcher, not through exchange, which is called with
      // "auth" for the engine's own files.
      const download = await receive(await dispatcher.request({ ...address, method: 'GET', headers }), folder);
      // Unlike in isFile, JSON is accepted here: at a foreign address it may be the file itself.
      if (download.status >= 400) return { ok: false, error: `Download failed (HTTP ${download.status})` };
      if (download.isWebPage) return { ok: false, error: 'The address answers with a web page in place of the file' };
      // The key of an object may hold what no file name can.
      const name = download.filename || baseName(params.defaultFilename ?? '') || 'bill-export-file';
      // A storage that calls a packed file merely packed for the way has it unpacked here.
      const proposed = download.isGzip ? name : name.replace(/\.gz$/i, '');
      // With "09:30 bill.csv.gz" as default, the dialog proposes "09-30 bill.csv" if the content
      // arrived unpacked, and keeps ".gz" if it is still packed.
      return saveDownload(download, params.dialogTitle ?? '', proposed, [ALL_FILES]);
    });
  } catch (error) {
    return { ok: false, error: failureText(explainFailure(error)) };
  }
}
