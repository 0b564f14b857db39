/*
 * Connects the page's channels for API requests, exports, downloads, raw bill uploads and showing
 * a file in its folder to the functions that do the work. A read with a request id is entered in a
 * map together with its AbortController, so that a later cancel from the same page can end it.
 * Writes, and reads without an id, bypass that map and run to their end.
 */
import { account } from '#bridge/account.ts';
import { api } from '#bridge/api.ts';
import { bills } from '#bridge/bills.ts';
import { shell } from '#bridge/shell.ts';
import { isMutation } from '#common/isMutation.ts';
import type { ShellPage } from '#shell/index.ts';
import { desktop } from '../desktop.ts';
import { handle, pushTo } from '../handle.ts';
import { answerPage } from './apiProxy.ts';
import { serveUser } from './pageReads.ts';
import {
  handleDownloadExternalFile,
  handleExportAccountsYaml,
  handleExportBillExcel,
  handleExportUntaggedCsv,
} from './transfers/billDownloads.ts';
import { handleUploadRawBill } from './transfers/uploadRawBill.ts';

/** Answers what the page asks of the selected workspace's engine, files included. */
export function registerApiProxyIpc(): void {
  /** Reads under way that their page may cancel, by page and request id. */
  const cancellableReads = new Map<string, AbortController>();
  // Two pages may use the same request id. With the page's id in the key, a page reaches only its
  // own reads.
  const readKey = (page: ShellPage, requestId: string) => `${page.id}:${requestId}`;

  handle(api, {
    async request(request) {
      // What has begun to write is never cut off.
      if (!request.requestId || isMutation(request)) return serveUser(() => answerPage(request));
      const key = readKey(this, request.requestId);
      const read = new AbortController();
      cancellableReads.set(key, read);
      // A page that is destroyed can no longer send a cancel, so its read is aborted here.
      const off = this.onDestroyed(() => read.abort());
      try {
        return await serveUser(() => answerPage(request, read.signal));
      } finally {
        off();
        // A newer read may have taken over the same key meanwhile. Its entry has to stay, or it
        // could no longer be cancelled.
        if (cancellableReads.get(key) === read) cancellableReads.delete(key);
      }
    },
    cancel(requestId) {
      // A read that has already finished has no entry, and cancelling it does nothing.
      cancellableReads.get(readKey(this, requestId))?.abort();
    },
  });
  handle(account, { exportYaml: () => handleExportAccountsYaml() });
  handle(bills, {
    exportUntaggedCsv: params => handleExportUntaggedCsv(params),
    exportBillExcel: params => handleExportBillExcel(params),
    downloadExternalFile: params => handleDownloadExternalFile(params),
    uploadRawBill(accountId) {
      // Progress goes to the calling page alone, with the account id to tell uploads apart.
      return handleUploadRawBill(accountId, progress =>
        pushTo(this, bills.onUploadProgress, { accountId, ...progress }),
      );
    },
  });
  handle(shell, {
    showItemInFolder(filePath) {
      if (filePath) desktop().revealFile(filePath);
    },
  });
}
