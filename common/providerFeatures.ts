/**
 * What the accounts of each provider type can do, side by side. A new provider is looked up here, column by column, and
 * nowhere else.
 */
const FEATURES = {
  /** The engine reports the account's balance. */
  balance: 'AlibabaCloud TencentCloud BaiduCloud UCloud HuaweiCloud NetEaseYunxin Volcengine',
  /** The engine lists what runs in the account. */
  inventory: 'AlibabaCloud AWS',
  /** Holds what its owner enters: nothing is asked of a cloud. */
  manual: 'Custom CustomCloud',
  /** People enter or upload its bills, so that there is nothing to sync. */
  unsynced: 'Custom CustomCloud ECloudValley',
  /** Still being tried out. */
  beta: 'OpenAI',
  /** Bills whole months alone. */
  monthlyOnly: 'Linode CustomCloud',
  /** The engine says what subscriptions will cost when they are renewed. */
  subscriptionForecast: 'AlibabaCloud TencentCloud HuaweiCloud AWS Azure Volcengine BaiduCloud UCloud',
  /** The engine ranks resources without reading all about them. */
  resourceTop:
    'AWS AlibabaCloud Azure GCP TencentCloud HuaweiCloud Volcengine BaiduCloud UCloud OracleCloud Linode Cloudflare ' +
    'BaishanCloud',
  /** Bills some things that aren't resources, and ranks them alike. */
  billingObjects: 'AWS Azure GCP BaiduCloud',
  /** Sells AI models whose usage can't be read yet. */
  aiUsageComingSoon: 'AWS OracleCloud Azure UCloud',
  /** Has settings of its own. */
  settings: 'AWS AlibabaCloud Azure BaishanCloud Cloudflare',
  /** Has a Chinese cloud beside the global one, which its Chinese-speaking customers mostly use. */
  domestic:
    'AlibabaCloud BaiduCloud BaishanCloud ECloudValley HuaweiCloud TencentCloud UCloud Ksyun NetEaseYidun ' +
    'NetEaseYunxin Volcengine',
};

export type ProviderFeature = keyof typeof FEATURES;

const sets = new Map(Object.entries(FEATURES).map(([feature, types]) => [feature, new Set(types.split(' '))] as const));
const lowerCaseSets = new Map(
  Object.entries(FEATURES).map(([feature, types]) => [feature, new Set(types.toLowerCase().split(' '))] as const),
);

export const providersWith = (feature: ProviderFeature): ReadonlySet<string> => sets.get(feature)!;

export const providerHas = (feature: ProviderFeature, type: string | null | undefined): boolean =>
  sets.get(feature)!.has(type ?? '');

/** The same for types that come in any case. */
export const providerHasInAnyCase = (feature: ProviderFeature, type: string | null | undefined): boolean =>
  lowerCaseSets.get(feature)!.has(type?.toLowerCase() ?? '');
