import { providersWith } from '#common/providerFeatures.ts';

/** What the views of AI usage need to know of a provider. */
export interface AiUsageProviderConfig {
  supported: boolean;
  /** Announced, but not connected yet. */
  comingSoon: boolean;
  /** The dimensions to group by, in the order of the menu; the first is the default. */
  groups: readonly string[];
  /** Stands before a dimension in a request. */
  groupByPrefix: string;
  /** "input_tokens" hold the cached ones too. */
  cachedInInput: boolean;
  enableFilter: boolean;
}

type ProviderSettings = Omit<AiUsageProviderConfig, 'supported' | 'comingSoon'>;

/** Of a cloud that offers AI models among much else. */
const cloud = (...groups: string[]): ProviderSettings => ({
  groups,
  groupByPrefix: 'ai:',
  cachedInInput: false,
  enableFilter: true,
});

/** By provider type. */
export const PROVIDER_CONFIG: Readonly<Record<string, ProviderSettings>> = {
  OpenAI: {
    groups: ['project', 'apiKey', 'model', 'batch', 'serviceTier', 'apiSource', 'endUser'],
    groupByPrefix: '',
    cachedInInput: true,
    enableFilter: false,
  },
  AlibabaCloud: cloud('model', 'app', 'costUnit'),
  TencentCloud: cloud('model', 'project', 'region', 'operator'),
  Volcengine: cloud('model', 'region', 'endpoint'),
  HuaweiCloud: cloud('model', 'region', 'project'),
  BaiduCloud: cloud('model', 'costUnit', 'region', 'owner'),
  GCP: cloud('model', 'project', 'region'),
};

export const AI_USAGE_PROVIDERS: ReadonlySet<string> = new Set(Object.keys(PROVIDER_CONFIG));
export const COMING_SOON_PROVIDERS: ReadonlySet<string> = providersWith('aiUsageComingSoon');
/** Those whose accounts the view across all accounts lists. */
export const AI_SELECTOR_PROVIDERS: ReadonlySet<string> = AI_USAGE_PROVIDERS.union(COMING_SOON_PROVIDERS);

export function aiUsageConfigFor(providerType: string): AiUsageProviderConfig {
  if (AI_USAGE_PROVIDERS.has(providerType)) {
    return { ...PROVIDER_CONFIG[providerType]!, supported: true, comingSoon: false };
  }
  const comingSoon = COMING_SOON_PROVIDERS.has(providerType);
  return { ...cloud('model'), enableFilter: false, supported: false, comingSoon };
}

/** Whether an account's bill has a view of AI usage. */
export function isAiUsageProvider(providerType: string): boolean {
  return AI_SELECTOR_PROVIDERS.has(providerType);
}
