// Files that the engine makes, saved where the user wants them.
import { readFile } from 'node:fs/promises';
import type { BillExcelExport, ExternalFile, UntaggedCsvExport } from '#bridge/bills.ts';
import type { FileResult } from '#bridge/results.ts';
import type { FileFilter } from '#shell/index.ts';
import { withSession } from '../../auth/withSession.ts';
import { failureText } from '../../failureText.ts';
import { getActiveWorkspace } from '../../workspace/workspaceStore.ts';
import { resolveTarget } from '../engineTarget.ts';
import {
  addressOf,
  bearer,
  engineUrl,
  envelopeOf,
  NOT_THE_ENGINE,
  readAnswer,
  requestEngine,
  withoutOwnHeaders,
} from '../fetchApi.ts';
import { getDispatcher } from '../transport/dispatchers.ts';
import { explainFailure } from '../transport/routeErrors.ts';
import { receive, saveDownload, withDownloadFolder } from './saveDownload.ts';

const ACCOUNT_DOWNLOAD_PATH = '/v1/qan/prov/account/download';
const DEFAULT_EXPORT_FILENAME = 'accounts.yaml';

const YAML: FileFilter = { name: 'YAML', extensions: ['yaml', 'yml'] };
const CSV: FileFilter = { name: 'CSV', extensions: ['csv'] };
const EXCEL: FileFilter = { name: 'Excel', extensions: ['xlsx'] };
const ALL_FILES: FileFilter = { name: 'All files', extensions: ['*'] };

function filterFor(name: string): FileFilter {
  const extension = name.split('.').at(-1)!.toLowerCase();
  if (extension === 'yaml' || extension === 'yml') return YAML;
  return extension === 'csv' ? CSV : EXCEL;
}

interface EngineFile {
  method: 'GET' | 'POST';
  path: string;
  body?: unknown;
  headers?: Record<string, string>;
  title: string;
  defaultName: string;
  filters(name: string): FileFilter[];
}

/** A network failure fails the call: there is no file to speak of. */
async function saveEngineFile(file: EngineFile): Promise<FileResult> {
  const { workspace, baseUrl, error } = resolveTarget();
  if (!baseUrl) return { ok: false, error: `${error}; export unavailable` };
  const address = engineUrl(baseUrl, file.path);

  const saving = withDownloadFolder<FileResult>(async folder => {
    const dispatcher = await getDispatcher(workspace);
    const download = await withSession({ workspaceId: workspace.id, baseUrl, dispatcher }, async token => {
      const { response } = await requestEngine(dispatcher, address, {
        method: file.method,
        headers: {
          ...withoutOwnHeaders(file.headers),
          ...(file.body === undefined ? {} : { 'Content-Type': 'application/json' }),
          ...bearer(token?.accessToken),
        },
        body: file.body === undefined ? undefined : JSON.stringify(file.body),
      });
      return receive(response, folder);
    });
    if (download.status >= 400) return { ok: false, error: `Export failed (HTTP ${download.status})` };
    if (download.isWebPage) return { ok: false, error: NOT_THE_ENGINE };
    // The engine's refusals may come with status 200.
    if (download.isJson) {
      const answer = readAnswer({ status: download.status, text: await readFile(download.file, 'utf8') });
      const { code, error: refusal } = envelopeOf(answer.data);
      if (code) return { ok: false, error: refusal?.message || `Export failed (code ${code})` };
    }
    const name = download.filename || file.defaultName;
    return saveDownload(download, file.title, name, file.filters(name));
  });
  return saving.catch((error: unknown) => {
    throw new Error(explainFailure(error), { cause: error });
  });
}

export const handleExportAccountsYaml = (): Promise<FileResult> =>
  saveEngineFile({
    method: 'GET',
    path: ACCOUNT_DOWNLOAD_PATH,
    title: 'Export cloud accounts',
    defaultName: DEFAULT_EXPORT_FILENAME,
    filters: () => [YAML, ALL_FILES],
  });

export const handleExportUntaggedCsv = ({ accountId, body, rbacAccessId }: UntaggedCsvExport): Promise<FileResult> =>
  saveEngineFile({
    method: 'POST',
    path: `/v1/qan/prov/account/${encodeURIComponent(accountId)}/bills/untagged-resource-csv`,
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
    filters: name => [filterFor(name), ALL_FILES],
  });

/** A file at an address that the engine handed out. It gets no session: it may lie anywhere. */
export async function handleDownloadExternalFile(params: ExternalFile): Promise<FileResult> {
  if (!params.url) return { ok: false, error: 'Download URL is empty' };
  try {
    const { headers, ...address } = addressOf(new URL(params.url));
    const dispatcher = await getDispatcher(getActiveWorkspace());
    return await withDownloadFolder(async folder => {
      const download = await receive(await dispatcher.request({ ...address, method: 'GET', headers }), folder);
      if (download.status >= 400) return { ok: false, error: `Download failed (HTTP ${download.status})` };
      if (download.isWebPage) return { ok: false, error: 'The address answers with a web page in place of the file' };
      const name = download.filename || params.defaultFilename || 'bill-export-file';
      return saveDownload(download, params.dialogTitle ?? '', name, [ALL_FILES]);
    });
  } catch (error) {
    return { ok: false, error: failureText(explainFailure(error)) };
  }
}
