/**
 * Maps a cloud id of the feed to its type code and to the address of its public status page. Both
 * exported lookups go through `cloudOf`, so an id that isn't listed gives an empty type and no
 * page.
 */
interface Cloud {
  /** A provider type code. */
  type: string;
  /** The provider's public status page: for everyone, and for readers of Chinese. */
  pages: readonly [string, string];
}

/** By the feed's own ids. */
const CLOUDS: Readonly<Record<string, Cloud>> = {
  aws: {
    type: 'AWS',
    pages: ['https://health.aws.amazon.com/health/status', 'https://health.aws.amazon.com/health/status'],
  },
  azure: {
    type: 'Azure',
    pages: ['https://azure.status.microsoft/en-us/status', 'https://azure.status.microsoft/zh-cn/status'],
  },
  gcp: { type: 'GCP', pages: ['https://status.cloud.google.com/', 'https://status.cloud.google.com/'] },
  alibaba: { type: 'AlibabaCloud', pages: ['https://status.alibabacloud.com/', 'https://status.aliyun.com/'] },
  huawei: {
    type: 'HuaweiCloud',
    pages: ['https://status.huaweicloud.com/?locale=en-us', 'https://status.huaweicloud.com/?locale=zh-cn'],
  },
  tencent: { type: 'TencentCloud', pages: ['https://status.tencentcloud.com/', 'https://status.cloud.tencent.com/'] },
};

/**
 * `Object.hasOwn` keeps an id such as `constructor` from finding what plain objects inherit.
 */
const cloudOf = (id: string) => (Object.hasOwn(CLOUDS, id) ? CLOUDS[id] : undefined);

export const cloudType = (id: string): string => cloudOf(id)?.type ?? '';
/**
 * With `zh` the second of the pair is taken: `azure` leads to its zh-cn page, while `aws` and
 * `gcp` hold the same page twice.
 */
export const statusPage = (id: string, zh: boolean): string | undefined => cloudOf(id)?.pages[zh ? 1 : 0];
