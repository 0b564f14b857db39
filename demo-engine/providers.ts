// The providers that accounts can be connected to: what their credentials are and how their bills can be grouped.
import type { CredField, ProviderDef } from '#common/accountRecords.ts';

const text = (name: string, example = '', required = true): CredField => ({ name, required, example, type: 'text' });
const secret = (name: string, example = '', required = true): CredField => ({
  name,
  required,
  example,
  type: 'password',
});

const keyPair = [text('accessKey', 'AKIDEXAMPLE'), secret('secretKey')];
const china = { name: 'china', default: true };
const global = { name: 'global', default: false };
const globalOnly = [{ name: 'global', default: true }];

const defaultGroups = ['total', 'service', 'region', 'project', 'tag', 'vtag'];

const costExplorer = {
  id: 'cost-explorer',
  api: 'Cost Explorer API',
  descZH: '按日汇总，无需额外配置',
  descEN: 'Daily totals, no further set-up',
  linkZH: 'https://docs.aws.amazon.com/cost-management/',
  linkEN: 'https://docs.aws.amazon.com/cost-management/',
};

type Offer = Partial<Omit<ProviderDef, 'name'>>;

const offers: Record<string, Offer> = {
  Azure: {
    credFields: [text('tenantId', '00000000-0000-0000-0000-000000000000'), text('appId'), secret('password')],
    location: [
      { ...global, default: true },
      { ...china, default: false },
    ],
    groups: ['total', 'service', 'region', 'subscription', 'resourceGroup', 'tag', 'vtag'],
  },
  AWS: {
    credFields: [text('accessKey', 'AKIAIOSFODNN7EXAMPLE'), secret('secretKey')],
    location: [
      { ...global, default: true },
      { ...china, default: false },
    ],
    groups: ['total', 'service', 'region', 'account', 'chargeType', 'resourceType', 'tag', 'vtag'],
    billApi: [costExplorer],
  },
  GCP: {
    // The client asks for the billing project itself.
    credFields: [secret('key'), text('serviceAccount'), text('projectId'), text('datasetName'), text('tableName')],
    location: globalOnly,
    groups: ['total', 'service', 'region', 'project', 'sku', 'tag', 'vtag'],
  },
  OracleCloud: {
    credFields: [
      text('user'),
      text('tenancy'),
      text('fingerprint'),
      text('region'),
      secret('key'),
      secret('keyPassword', '', false),
    ],
    location: globalOnly,
    groups: ['total', 'service', 'region', 'compartment', 'tag', 'vtag'],
  },
  Linode: { credFields: [secret('token')], location: globalOnly, groups: ['total', 'service', 'region', 'vtag'] },
  Cloudflare: {
    credFields: [secret('token'), text('email', 'name@example.com', false)],
    location: globalOnly,
    groups: ['total', 'service', 'domain', 'vtag'],
  },
  OpenAI: {
    credFields: [secret('adminKey', 'sk-admin-…')],
    location: globalOnly,
    groups: ['total', 'service', 'project', 'lineItem', 'vtag'],
  },
  MeshCloud: { credFields: [text('user'), secret('token')], location: globalOnly },
  ECloudValley: {
    credFields: [text('awsAccountId', '123456789012'), secret('token')],
    location: [
      { ...global, default: true },
      { ...china, default: false },
    ],
    groups: ['total', 'service', 'region', 'account', 'tag', 'vtag'],
  },
  AlibabaCloud: {
    groups: [
      'total',
      'service',
      'region',
      'owner',
      'resourceGroup',
      'costUnit',
      'subscription_type',
      'chargeType',
      'tag',
      'vtag',
    ],
    billApi: [
      {
        id: 'instance-bill',
        api: 'DescribeInstanceBill',
        descZH: '按实例和日期出账',
        descEN: 'By instance and day',
        linkZH: 'https://help.aliyun.com/zh/user-center/',
        linkEN: 'https://www.alibabacloud.com/help/en/user-center/',
      },
      {
        id: 'split-item-bill',
        api: 'DescribeSplitItemBill',
        descZH: '按拆分项出账，含标签',
        descEN: 'By split item, with tags',
        linkZH: 'https://help.aliyun.com/zh/user-center/',
        linkEN: 'https://www.alibabacloud.com/help/en/user-center/',
      },
    ],
  },
  HuaweiCloud: { groups: ['total', 'service', 'region', 'project', 'pay_mode', 'tag', 'vtag'] },
  TencentCloud: { groups: ['total', 'service', 'region', 'project', 'pay_mode', 'owner', 'tag', 'vtag'] },
  Volcengine: {},
  BaiduCloud: {},
  UCloud: {},
  Ksyun: {},
  BaishanCloud: { credFields: [secret('token')], groups: ['total', 'service', 'domain', 'vtag'] },
  Agora: { credFields: [text('key'), secret('secretKey')], location: globalOnly, groups: ['total', 'service'] },
  NetEaseYidun: { groups: ['total', 'service', 'product', 'vtag'] },
  NetEaseYunxin: { groups: ['total', 'service', 'app', 'vtag'] },
  Custom: { credFields: [], location: [], groups: ['total', 'service', 'vtag'] },
};

export const providerDefinitions: ProviderDef[] = Object.entries(offers).map(([name, offer]) => ({
  name,
  credFields: keyPair,
  location: [china, global],
  groups: defaultGroups,
  billApi: [],
  ...offer,
}));

export function providerOf(type: string): ProviderDef {
  // Accounts of manual entries are stored as "CustomCloud".
  const name = type === 'CustomCloud' ? 'Custom' : type;
  return (
    providerDefinitions.find(definition => definition.name === name) ?? { name, credFields: [], groups: defaultGroups }
  );
}

/** Providers that bill by the month alone. */
export const billsMonthsOnly = (type: string) => ['linode', 'customcloud'].includes(type.toLowerCase());
