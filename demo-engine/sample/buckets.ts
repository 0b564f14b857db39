// Where the sample company keeps its raw bills.
import type { Queries } from '../database.ts';
import { addRecord, type BillExportRecord } from '../records.ts';
import { sampleSecret } from './accounts.ts';

type Bucket = Omit<BillExportRecord, 'secretKey' | 'written'>;

const buckets: Record<string, Bucket> = {
  'export-archive': {
    name: 'Billing archive',
    provider: 'AWS',
    accessKey: 'AKIALARKFIELD7BILLS',
    region: 'eu-central-1',
    bucket: 'larkfield-billing-archive',
    filePrefix: 'billing/raw/',
    folderName: 'archive',
    // The last of them was closed long ago.
    accountIds: ['acc-aws-shop', 'acc-aws-staging', 'acc-azure-office', 'acc-gcp-data', 'acc-gcp-popup'],
  },
  'export-china': {
    name: '云原野原始账单',
    provider: 'AlibabaCloud',
    accessKey: 'LTAI5tLarkfieldBills',
    region: 'cn-hangzhou',
    bucket: 'yunyuanye-bills',
    filePrefix: '',
    folderName: 'raw',
    accountIds: ['acc-ali-china'],
  },
  'export-audit': {
    name: 'Auditors',
    provider: 'HuaweiCloud',
    accessKey: 'HPUALARKFIELDAUDIT',
    region: 'eu-west-101',
    bucket: 'larkfield-audit',
    filePrefix: 'audit/',
    folderName: '',
    accountIds: [],
  },
};

/** They were last written to yesterday. */
export async function addSampleBuckets(queries: Queries): Promise<void> {
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  const written = { first: daysAgo(300), last: daysAgo(1) };
  for (const [id, bucket] of Object.entries(buckets)) {
    const files = Object.fromEntries(bucket.accountIds.map(accountId => [accountId, written]));
    const record = { ...bucket, secretKey: sampleSecret, written: files };
    // One after the other: records keep the order in which they were made.
    await addRecord(queries, 'billExport', record, { id });
  }
}
