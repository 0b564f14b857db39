export interface GuideSlide {
  /** An image among the page's own files, beginning with "/". */
  url: string;
  description: string;
}

export type GuideLocale = 'cn' | 'en';

const ACCOUNT_GUIDES: Readonly<Record<string, Record<GuideLocale, readonly GuideSlide[]>>> = {
  ECloudValley: {
    cn: [
      { url: '/guides/ecloudvalley/guide-cn/1-credentials.svg', description: '1: 用户名，密钥' },
      { url: '/guides/ecloudvalley/guide-cn/2-download.svg', description: '2: 下载 CUR 文件' },
    ],
    en: [
      { url: '/guides/ecloudvalley/guide-en/1-credentials.svg', description: '1: Username & Pass' },
      { url: '/guides/ecloudvalley/guide-en/2-download.svg', description: '2: Download CUR file' },
    ],
  },
};

const NO_SLIDES: readonly GuideSlide[] = [];

/** How accounts of a provider are set up, step by step; in the other language where this one has nothing. */
export function getGuideSlides(provType: string, locale: GuideLocale = 'cn'): readonly GuideSlide[] {
  const guide = Object.hasOwn(ACCOUNT_GUIDES, provType) ? ACCOUNT_GUIDES[provType]! : undefined;
  if (!guide) return NO_SLIDES;
  const [wanted, other] = locale === 'en' ? [guide.en, guide.cn] : [guide.cn, guide.en];
  return wanted.length > 0 ? wanted : other;
}

/** The image lies beside the page itself, wherever that is. */
export const resolveGuideUrl = (path: string): string => `./${path.replace(/^\//, '')}`;
