/*
 * Turns the codes of providers, locations and credential fields into what the page shows. Provider
 * and location names are looked up in the 'account' translations first, then in a table here, and
 * at last the code itself is shown, so an unknown code still reads as something. Credential fields
 * skip the translations and end in a name made from the code. The tables are built once, when the
 * module loads, while translations are read at each call and follow the current language.
 */
import { providerHas, providersWith } from '#common/providerFeatures.ts';
import { i18n } from './i18n.ts';

/**
 * The keys also decide which codes have an entry in PROVIDER_LOGOS, so a provider missing here has
 * no logo even if its SVG file exists.
 */
export const PROVIDER_NAMES: Readonly<Record<string, string>> = {
  AlibabaCloud: 'Alibaba Cloud',
  TencentCloud: 'Tencent Cloud',
  BaiduCloud: 'Baidu Cloud',
  UCloud: 'UCloud',
  Ksyun: 'Kingsoft Cloud',
  ECloudValley: 'ECloudValley (AWS reseller)',
  HuaweiCloud: 'Huawei Cloud',
  Agora: 'Agora',
  BaishanCloud: 'Baishan Cloud',
  GCP: 'Google Cloud',
  NetEaseYidun: 'NetEase Yidun',
  NetEaseYunxin: 'NetEase Yunxin',
  AWS: 'AWS',
  Azure: 'Azure',
  MeshCloud: 'MeshCloud (GCP partner)',
  Cloudflare: 'Cloudflare',
  Custom: 'Manual entry',
  CustomCloud: 'Manual entry',
  Volcengine: 'Volcengine',
  OracleCloud: 'Oracle',
  OpenAI: 'OpenAI API',
  Linode: 'Linode',
};

/**
 * Vite resolves the pattern at build time, so it must stay a literal. The result maps each file's
 * path to its URL.
 */
const logoFiles = import.meta.glob<string>('./providerLogos/*.svg', { eager: true, query: '?url', import: 'default' });
const logoFile = (name: string) => logoFiles[`./providerLogos/${name}.svg`];

/** The mark of entries that a user makes by hand, and of every provider without one of its own. */
export const customLogo = logoFile('custom')!;

/**
 * A file must be named exactly like its code, as in AWS.svg; otherwise customLogo stands in.
 * customLogo has to be set before this runs.
 */
export const PROVIDER_LOGOS: Readonly<Record<string, string>> = Object.fromEntries(
  Object.keys(PROVIDER_NAMES).map(code => [code, logoFile(code) ?? customLogo]),
);

export const BETA_PROVIDERS = providersWith('beta');

export const LOCATION_LABELS: Readonly<Record<string, string>> = { china: 'China', global: 'Global' };

/** The last resort for the name of a bill dimension. */
export const GROUP_LABELS: Readonly<Record<string, string>> = {
  service_code: 'Service',
  service: 'Service',
  region_code: 'Region',
  region: 'Region',
  chargeType: 'Charge Type',
  pay_mode: 'Pay Mode',
  cost_unit: 'Cost Unit',
  costUnit: 'Cost Unit',
  compartment: 'Compartment',
  domain: 'Domain',
  owner_id: 'Account',
  owner: 'Account',
  account: 'Account',
  operator: 'Operator',
  total: 'Total',
  subscription_type: 'Subscription',
  subscriptionType: 'Subscription',
  subscription: 'Subscription',
  tag: 'Tag',
  project: 'Project',
  project_name: 'Project',
  project_id: 'Project',
  resource: 'Resource',
  resourceType: 'Resource Type',
  resourceGroup: 'Resource Group',
  sku: 'SKU',
  app: 'Application',
  product: 'Product',
  productFamily: 'Product Family',
  productDetail: 'Product Detail',
  lineItem: 'Line Item',
  groupCount: 'Dimension count',
  defaultGroupBy: 'Default grouping',
};

/** Written the same in every language, as the providers' own consoles write them. */
export const CRED_FIELD_LABELS: Readonly<Record<string, string>> = {
  accessKey: 'Access Key',
  secretKey: 'Secret Key',
  adminKey: 'Admin Key',
  token: 'Token',
  email: 'Email',
  pass: 'Password',
  password: 'Password',
  tenantId: 'Tenant ID',
  appId: 'App ID',
  region: 'Region',
  awsAccountId: 'AWS Account ID',
  key: 'Key',
  serviceAccount: 'Service Account',
  projectId: 'Project ID',
  datasetName: 'Dataset Name',
  tableName: 'Table Name',
  user: 'User',
  tenancy: 'Tenancy',
  fingerprint: 'Fingerprint',
  keyPassword: 'Key Password',
};

// A name from outside, such as "constructor", must not find what every object inherits.
const entryOf = (table: Readonly<Record<string, string>>, name: string) =>
  Object.hasOwn(table, name) ? table[name] : undefined;

function accountText(group: string, name: string): string | undefined {
  // The empty default turns a missing key into '', which counts as no translation and lets the
  // caller fall back. An empty name skips the lookup.
  const text: unknown = name && i18n.t(`${group}.${name}`, { ns: 'account', defaultValue: '' });
  return typeof text === 'string' && text ? text : undefined;
}

/**
 * A caller with a plain string gets a string back, because the last fallback is the code itself.
 */
export function providerName(code: string): string;
export function providerName(code: string | null | undefined): string | undefined;
export function providerName(code: string | null | undefined): string | undefined {
  // An empty code stays '', while null becomes undefined.
  if (!code) return code ?? undefined;
  return accountText('provider.names', code) ?? entryOf(PROVIDER_NAMES, code) ?? code;
}

/**
 * A code without an entry gives undefined, not customLogo, so the caller decides what to draw for
 * it.
 */
export function providerLogo(code: string | null | undefined): string | undefined {
  return code ? entryOf(PROVIDER_LOGOS, code) : undefined;
}

export function providerSupportsBalance(code: string | null | undefined): boolean {
  return providerHas('balance', code);
}

export function locationLabel(name: string): string {
  return accountText('location', name) ?? entryOf(LOCATION_LABELS, name) ?? name;
}

/**
 * The table holds what the general rule would spell differently: 'tenantId' reads 'Tenant ID'
 * here, but would become 'Tenant Id' by humanizeFieldName.
 */
export function credFieldLabel(name: string): string {
  return entryOf(CRED_FIELD_LABELS, name) ?? humanizeFieldName(name);
}

/** "dataProjectId" and "data_project-id" both read "Data Project Id". */
export function humanizeFieldName(name: string): string {
  // Underscores must go before the capitals are set, since \b sees no word start after one.
  // 's3Bucket' becomes 's3 Bucket', then 'S3 Bucket'; 'URLPath' stays whole, as no small letter or
  // digit stands before a capital.
  return name
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .replace(/[_-]+/g, ' ')
    .trim()
    .replace(/\b\w/g, first => first.toUpperCase());
}
