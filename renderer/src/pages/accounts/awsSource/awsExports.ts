// Where an AWS account's costs can be read: the Cost Explorer API, a data export, or files in a bucket.
import type { AwsExport } from '#page/api/AccountService.ts';
import { i18n } from '#page/config/i18n.ts';

const COST_EXPLORER_API = 'AWS Cost Explorer API';

/** Stands for reading no export at all. */
export const COST_EXPLORER: AwsExport = {
  arn: 'AWS Cost Explorer',
  name: 'AWS Cost Explorer',
  statusCode: 'HEALTHY',
  exportType: 'AWS Cost Explorer',
  dataTable: COST_EXPLORER_API,
  selected: false,
};

/** Exports that are found by their ARN; older reports have no table and are found by their name. */
const TABLES_WITH_ARN = ['CUR 2.0', 'FOCUS 1.0 with AWS columns', 'FOCUS 1.2 with AWS columns'];

/** AWS's own words, in every language. */
export const DATA_TABLES = [
  ...TABLES_WITH_ARN.map(table => ({ value: table, label: table })),
  { value: '', label: 'Legacy CUR' },
];
export const FORMATS = [
  { value: 'parquet', label: 'Parquet' },
  { value: 'csv', label: 'CSV (gzip)' },
];

export const SOURCE_MODES = ['list', 'arn', 's3'] as const;
export type SourceMode = (typeof SOURCE_MODES)[number];

export interface S3Source {
  s3Bucket: string;
  s3Prefix: string;
  s3Name: string;
  s3Region: string;
  dataTable: string;
  format: string;
}

/** What the form for a new account has chosen. */
export interface AwsSource {
  mode: SourceMode;
  /** Of the modes "list" and "arn" alike. */
  selected: AwsExport;
  arn: string;
  s3: S3Source;
}

export const defaultS3Source: S3Source = {
  s3Bucket: '',
  s3Prefix: '',
  s3Name: '',
  s3Region: 'us-east-1',
  dataTable: 'CUR 2.0',
  format: 'parquet',
};

export const defaultAwsSource: AwsSource = { mode: 'list', selected: COST_EXPLORER, arn: '', s3: defaultS3Source };

/** The settings that name an export; none for Cost Explorer. */
export function exportSettings({ arn, name, dataTable = '' }: AwsExport): { exportArn?: string; reportName?: string } {
  if (TABLES_WITH_ARN.includes(dataTable)) return { exportArn: arn };
  return dataTable === '' ? { reportName: name } : {};
}

/** The same for an account that lists its exports: one with an unknown table is found by its name too. */
export const listedExportSettings = (record: AwsExport) =>
  record.dataTable === COST_EXPLORER_API || TABLES_WITH_ARN.includes(record.dataTable ?? '')
    ? exportSettings(record)
    : { reportName: record.name };

/** None while a field is missing. */
export function s3Settings(source: S3Source) {
  const { dataTable, format } = source;
  const s3Bucket = source.s3Bucket.trim();
  const s3Prefix = source.s3Prefix.trim();
  const s3Name = source.s3Name.trim();
  const s3Region = source.s3Region.trim();
  if (!s3Bucket || !s3Prefix || !s3Name || !s3Region) return null;
  return { sourceMode: 's3', s3Bucket, s3Prefix, s3Name, s3Region, dataTable, format };
}

type ExtAnswer = { ok: true; ext: Record<string, string> } | { ok: false; error: string };

/** What a new account stores of its source. An ARN that nobody has verified doesn't count. */
export function getExt({ mode, selected, s3 }: AwsSource): ExtAnswer {
  if (mode !== 's3') return { ok: true, ext: exportSettings(selected) };
  const ext = s3Settings(s3);
  return ext ? { ok: true, ext } : { ok: false, error: i18n.t('account:awsSource.s3FormEmpty') };
}

/** The export that an ARN names, when the engine found it. */
export function resolvedExport(answer: { data?: { data?: AwsExport | null } | null }, failure: string): AwsExport {
  const found = answer.data?.data;
  if (!found?.arn) throw new Error(failure);
  return found;
}
