import type { BillExportConfig, BillExportDraft } from '#page/api/BillExportService.ts';

const REQUIRED = ['name', 'accessKey', 'secretKey', 'region', 'bucket'] as const;

/** A configuration as the engine takes it, with other accounts if some are given. */
export const exportDraft = (config: BillExportConfig, accountIds = config.accountIds ?? []): BillExportDraft => ({
  name: config.name ?? '',
  provider: config.provider || 'AlibabaCloud',
  accessKey: config.accessKey ?? '',
  secretKey: config.secretKey ?? '',
  region: config.region ?? '',
  bucket: config.bucket ?? '',
  filePrefix: config.filePrefix ?? '',
  folderName: config.folderName ?? '',
  accountIds,
});

export const EMPTY_DRAFT: BillExportDraft = {
  name: '',
  provider: 'AlibabaCloud',
  accessKey: '',
  secretKey: '',
  region: '',
  bucket: '',
  filePrefix: '',
  folderName: '',
  accountIds: [],
};

export const isComplete = (draft: BillExportDraft): boolean => REQUIRED.every(field => draft[field].trim());
