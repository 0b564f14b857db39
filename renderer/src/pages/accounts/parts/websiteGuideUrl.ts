import { WEBSITE } from '#page/config/settings.ts';

/** The pages of the setup guides. */
const WEBSITE_GUIDES: Readonly<Record<string, string>> = {
  AWS: 'aws',
  AlibabaCloud: 'alibaba',
  GCP: 'gcp',
  Azure: 'azure',
  TencentCloud: 'tencent',
  HuaweiCloud: 'huawei',
  Cloudflare: 'cloudflare',
  Volcengine: 'volcengine',
  BaiduCloud: 'baidu',
  UCloud: 'ucloud',
  Ksyun: 'kingsoft',
  OracleCloud: 'oracle',
  Linode: 'linode',
  OpenAI: 'openai',
};

/** The page that lists all guides, in the given language. */
export function guidesIndexUrl(language: string): string {
  return `${WEBSITE}${language && language !== 'en' ? `/${language}` : ''}/guides/providers`;
}

/** The setup guide of a provider type, if it has one. */
export function websiteGuideUrl(type: string, language: string): string | undefined {
  const page = Object.hasOwn(WEBSITE_GUIDES, type) && WEBSITE_GUIDES[type];
  return page ? `${guidesIndexUrl(language)}/${page}` : undefined;
}
