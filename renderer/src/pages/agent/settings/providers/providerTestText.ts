/*
 * Turns a verdict into text: a coded message is translated, nested ones recursively, and plain
 * text passes through unless it carries a bad-character marker.
 */
import type { TFunction } from 'i18next';
import type { ProviderMessage } from '#bridge/agent.ts';
import { labelled } from '#page/config/labelled.ts';

export interface ProviderVerdict {
  ok: boolean;
  /** The host's own words. */
  message: string;
  msg?: ProviderMessage;
}

/** What the host found out about a provider, in the user's language. */
export function testText({ message, msg }: ProviderVerdict, t: TFunction<'agent'>): string {
  if (msg) return msgText(msg, t);
  // `BAD_KEY_CHAR:é` gives `é`. The `u` flag keeps an emoji whole, and `s` lets the character be a
  // line break.
  const [, char] = /BAD_KEY_CHAR:(.)/su.exec(message) ?? [];
  return char ? msgText({ code: 'badKeyChar', params: { char } }, t) : message;
}

function msgText({ code, params, items }: ProviderMessage, t: TFunction<'agent'>): string {
  const list = items?.map(({ model, msg }) => `${model} — ${msgText(msg, t)}`).join('; ');
  // A code without a translation is shown as it is.
  const text = t(`providerTest.${code}`, { ...params, ...(list && { list }), defaultValue: code });
  return code.startsWith('http') && params?.['detail'] ? labelled(text, params['detail']) : text;
}
