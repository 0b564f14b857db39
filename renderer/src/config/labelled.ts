import { i18n } from './i18n.ts';

/** "Last alert: never". French sets a blank before the colon. */
export const labelled = (label: string, value: string | number): string =>
  `${label}${i18n.language === 'fr' ? '\u00a0' : ''}: ${value}`;
