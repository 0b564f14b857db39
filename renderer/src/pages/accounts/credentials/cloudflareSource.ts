import type { ProvAccount } from '#common/accountRecords.ts';

/** Where a Cloudflare account's bills come from, and what kind of token its credentials hold. */
export interface CloudflareSource {
  billingMode: 'official' | 'cdn-contract';
  cloudflareAccountId: string;
  authMode: 'api-token' | 'global-key';
}

export const defaultCloudflareSource: CloudflareSource = {
  billingMode: 'official',
  cloudflareAccountId: '',
  authMode: 'api-token',
};

/** What a stored account is set to. Those from before there was a choice are priced by contract. */
export function readCloudflareSource({ ext, credentials }: Pick<ProvAccount, 'ext' | 'credentials'>): CloudflareSource {
  const { billingMode, cloudflareAccountId, authMode } = (ext ?? {}) as Partial<CloudflareSource>;
  return {
    billingMode: billingMode || 'cdn-contract',
    cloudflareAccountId: cloudflareAccountId || '',
    authMode: authMode || (credentials?.['email'] ? 'global-key' : 'api-token'),
  };
}

/** Official bills are read by the account's id. */
export const hasValidAccountId = ({ billingMode, cloudflareAccountId }: CloudflareSource) =>
  billingMode !== 'official' || /^[\da-f]{32}$/i.test(cloudflareAccountId);
