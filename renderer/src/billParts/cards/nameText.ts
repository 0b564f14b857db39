import { i18n } from '#page/config/i18n.ts';

/** The text that a group of the catalogue has for a name from outside, if it has one. */
export function nameText(group: string, name: string): string | undefined {
  const text: unknown = name && i18n.t(`${group}.${name}`, { ns: 'bills', defaultValue: '', nsSeparator: false });
  return typeof text === 'string' && text ? text : undefined;
}
