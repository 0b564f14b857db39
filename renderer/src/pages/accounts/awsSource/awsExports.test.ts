import { expect, test } from 'vitest';
import { COST_EXPLORER, defaultAwsSource, defaultS3Source, getExt } from './awsExports.ts';

const record = { name: 'monthly', arn: 'arn:aws:bcm-data-exports:x' };
const s3 = { ...defaultS3Source, s3Bucket: ' billing ', s3Prefix: 'exports', s3Name: 'cur' };

test.each([
  { source: {}, ext: {} },
  { source: { mode: 'arn', arn: 'arn:never-verified' }, ext: {} },
  { source: { selected: { ...record, dataTable: 'FOCUS 1.2 with AWS columns' } }, ext: { exportArn: record.arn } },
  { source: { selected: { ...record, dataTable: '' } }, ext: { reportName: 'monthly' } },
  { source: { selected: { ...COST_EXPLORER } }, ext: {} },
  {
    source: { mode: 's3', s3: { ...s3, dataTable: '' }, selected: { ...record, dataTable: 'CUR 2.0' } },
    ext: {
      sourceMode: 's3',
      s3Bucket: 'billing',
      s3Prefix: 'exports',
      s3Name: 'cur',
      s3Region: 'us-east-1',
      dataTable: '',
      format: 'parquet',
    },
  },
  { source: { mode: 's3', s3: { ...s3, s3Region: ' ' } }, ext: null },
] as const)('a new account stores the source $source', ({ source, ext }) => {
  const answer = getExt({ ...defaultAwsSource, ...source });
  expect(answer.ok ? answer.ext : null).toEqual(ext);
});
