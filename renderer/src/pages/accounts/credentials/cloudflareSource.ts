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

/** Official bills are read by the account's id. */
export const hasValidAccountId = ({ billingMode, cloudflareAccountId }: CloudflareSource) =>
  billingMode !== 'official' || /^[\da-f]{32}$/i.test(cloudflareAccountId);
