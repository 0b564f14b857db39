import type { BillExportFile } from '#page/api/BillExportService.ts';
import { fileNameFromKey } from './fileNameFromKey.ts';

/** What a file is called in the list. */
export const fileName = ({ shortKey, key }: BillExportFile): string => shortKey || fileNameFromKey(key);
