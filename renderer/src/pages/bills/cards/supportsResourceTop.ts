const PROVIDERS = new Set(
  (
    'aws alibabacloud azure gcp tencentcloud huaweicloud volcengine baiducloud ucloud oraclecloud linode cloudflare ' +
    'baishancloud'
  ).split(' '),
);

/** Whether the engine ranks a provider's resources without reading all about them. */
export function supportsResourceTop(accountType?: string | null): boolean {
  return PROVIDERS.has(accountType?.toLowerCase() ?? '');
}
