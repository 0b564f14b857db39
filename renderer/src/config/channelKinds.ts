// What kinds of notification channels there are. The codes are the engine's.
import { LOCALES } from './i18n.ts';

/** In the order in which they are offered; each is named by the message of its own name. */
export const WEBHOOK_TYPE_LIST = ['WeChatWork', 'DingTalk', 'LarkSuite', 'Slack', 'Email'] as const;

/** Every other kind is a chat robot with an address of its own. */
export const isEmailType = (type: string) => type === 'Email';

const logoFiles = import.meta.glob<string>('./channelLogos/*.svg', { eager: true, query: '?url', import: 'default' });

const WEBHOOK_LOGOS = new Map(
  WEBHOOK_TYPE_LIST.map(type => [type.toLowerCase(), logoFiles[`./channelLogos/${type}.svg`]]),
);

export const webhookLogo = (type: string): string | undefined => WEBHOOK_LOGOS.get(type.toLowerCase());

/** The language in which a channel gets its reports, by its own name. */
export function channelLanguageLabel(code: string | null | undefined): string {
  return LOCALES.find(locale => locale.code === code)?.nativeLabel ?? 'English';
}
