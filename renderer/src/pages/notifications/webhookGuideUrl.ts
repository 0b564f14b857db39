import { WEBSITE } from '#page/config/settings.ts';

/** Where the website explains how to get a robot's address. */
export function webhookGuideUrl(language = 'en'): string {
  return `${WEBSITE}${language === 'en' ? '' : `/${language}`}/guides/tesvo/notifications#webhook-url`;
}
