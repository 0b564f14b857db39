import type { SecretFields } from '#common/secretFields.ts';
import type { BillExportConfig, BillExportDraft } from '#page/api/BillExportService.ts';

const REQUIRED = ['name', 'accessKey', 'secretKey', 'region', 'bucket'] as const;

/** A key is for one provider's region, and its secret part for that key. */
export const BUCKET_SECRETS: readonly SecretFields<BillExportDraft>[] = [
  { owner: ['provider', 'region'], secrets: ['accessKey', 'secretKey'] },
  { owner: ['accessKey'], secrets: ['secretKey'] },
];

/** A configuration as the engine takes it. */
export const exportDraft = (config: BillExportConfig): BillExportDraft => ({
  name: config.name ?? '',
  provider: config.provider || 'AlibabaCloud',
  accessKey: config.accessKey ?? '',
  secretKey: config.secretKey ?? '',
  region: config.region ?? '',
  bucket: config.bucket ?? '',
  filePrefix: config.filePrefix ?? '',
  folderName: config.folderName ?? '',
  accountIds: config.accountIds ?? [],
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

/** Without the blanks and tabs that come along when a key is pasted; what is stored stays as it is. */
export const trimmed = (draft: BillExportDraft, stored: BillExportDraft): BillExportDraft => {
  const fields = Object.entries(draft) as [keyof BillExportDraft, string | string[]][];
  const changed = fields.flatMap(([field, value]) =>
    typeof value === 'string' && value !== stored[field] ? [[field, value.trim()]] : [],
  );
  return { ...draft, ...Object.fromEntries(changed) };
};
