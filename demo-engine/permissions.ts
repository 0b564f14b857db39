// What the credentials of an account must be allowed to do.

export type Permission = {
  code: string;
  api: { name: string; docs: string };
  type: 'READ' | 'WRITE';
  enabled: boolean;
  extra: { usage: string; usageWhen?: string };
};

type Row = [code: string, api: string, usage: string, usageWhen?: string, type?: 'READ' | 'WRITE'];

const awsDocs = 'https://docs.aws.amazon.com/service-authorization/latest/reference/';
const alibabaDocs = 'https://api.alibabacloud.com/';

const lists: Record<string, { docs: string; rows: Row[] }> = {
  AWS: {
    docs: awsDocs,
    rows: [
      ['ce:GetCostAndUsage', 'GetCostAndUsage', 'bill', 'costExplorer'],
      // Two calls of one action: their names tell them apart.
      ['s3:GetObject', 'GetObject (manifest)', 'bill', 'billingFiles'],
      ['s3:GetObject', 'GetObject (cost files)', 'bill', 'billingFiles'],
      ['bcm-data-exports:ListExports', 'ListExports', 'bill', 'exportPicker'],
      ['bcm-data-exports:GetExport', 'GetExport', 'bill', 'exportArn'],
      ['cur:DescribeReportDefinitions', 'DescribeReportDefinitions', 'bill', 'legacyCur'],
      ['tag:GetResources', 'GetResources', 'resource', 'resourceSync'],
      ['cloudwatch:GetMetricData', 'GetMetricData', 'monitoring', 'resourceDetails'],
      ['iam:SimulatePrincipalPolicy', 'SimulatePrincipalPolicy', 'permissionCheck', 'optional'],
    ],
  },
  AlibabaCloud: {
    docs: alibabaDocs,
    rows: [
      ['bss:DescribeInstanceBill', 'DescribeInstanceBill', 'bill', 'billingSync'],
      ['bss:DescribeSplitItemBill', 'DescribeSplitItemBill', 'bill', 'billingSync'],
      ['bss:DescribeAcccount', 'QueryAccountBalance', 'bill', 'balance'],
      ['cs:DescribeClustersV1', 'DescribeClustersV1', 'resource', 'k8sCosts'],
      ['ram:GetPolicy', 'GetPolicy', 'permissionCheck', 'optional'],
      ['oss:PutBucketLogging', 'PutBucketLogging', 'bill', 'bucketSettings', 'WRITE'],
    ],
  },
  Azure: {
    docs: 'https://learn.microsoft.com/rest/api/cost-management/',
    rows: [
      ['Microsoft.CostManagement/query/action', 'Query usage', 'bill', 'billingSync'],
      ['Microsoft.Consumption/usageDetails/read', 'List usage details', 'bill', 'billingSync'],
      ['Microsoft.Resources/subscriptions/read', 'List subscriptions', 'resource', 'resourceSync'],
    ],
  },
  GCP: {
    docs: 'https://cloud.google.com/bigquery/docs/access-control',
    rows: [
      ['bigquery.jobs.create', 'jobs.insert', 'bill', 'billingQuery', 'WRITE'],
      ['bigquery.tables.getData', 'tabledata.list', 'bill', 'billingQuery'],
    ],
  },
  // Bills that are entered by hand need none.
  Custom: { docs: '', rows: [] },
};

/** Providers that can tell which permissions credentials have. */
const validating = ['AWS', 'AlibabaCloud', 'Azure', 'GCP', 'HuaweiCloud', 'TencentCloud'];

export const canValidate = (type: string) => validating.includes(type);

export function permissionsOf(type: string, granted = false): Permission[] {
  const { docs, rows } = lists[type] ?? {
    docs: '',
    rows: [['billing.read', 'Read bills', 'bill', 'billingSync'] satisfies Row],
  };
  return rows.map(([code, name, usage, usageWhen, access = 'READ']) => ({
    code,
    api: { name, docs },
    type: access,
    // What is only needed at times is often left out.
    enabled: granted && usageWhen !== 'legacyCur' && access === 'READ',
    extra: { usage, ...(usageWhen ? { usageWhen } : {}) },
  }));
}

export function policiesOf(type: string): { name: string; content: string }[] {
  if (type !== 'AWS' && type !== 'AlibabaCloud') return [];
  const action = [...new Set(permissionsOf(type).map(({ code }) => code))];
  const statement =
    type === 'AWS'
      ? { Sid: 'ReadCosts', Effect: 'Allow', Action: action, Resource: '*' }
      : { Effect: 'Allow', Action: action, Resource: '*' };
  const document = { Version: type === 'AWS' ? '2012-10-17' : '1', Statement: [statement] };
  return [{ name: 'cost-reader', content: JSON.stringify(document, null, 2) }];
}
