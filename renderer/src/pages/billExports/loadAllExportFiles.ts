import { type BillExportFile, BillExportService } from '#page/api/BillExportService.ts';

/** Asks for the beginning of a listing. */
const FIRST_TOKEN = 'qan-first';
const FILES_LOAD_PAGE_SIZE = 100;
const FILES_MAX_PAGES = 20;

/** What the engine has written into a bucket for one account: the first 2,000 files. */
export async function loadAllExportFiles(exportId: string, accountId: string): Promise<BillExportFile[]> {
  const files: BillExportFile[] = [];
  let nextToken = FIRST_TOKEN;
  for (let page = 0; nextToken && page < FILES_MAX_PAGES; page++) {
    // Each answer holds the token of the next page.
    const { data } = await BillExportService.listBillExportFiles(exportId, {
      pageCount: FILES_LOAD_PAGE_SIZE,
      nextToken,
      prefix: '',
      accountId,
    });
    files.push(...(data?.billExportFileList ?? []));
    nextToken = data?.nextToken ?? '';
  }
  return files;
}
