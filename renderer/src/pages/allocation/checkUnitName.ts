import { i18n } from '#page/config/i18n.ts';

/** Paths of cost centres are written with "/" in between: the engine refuses a name with one, in English. */
export function checkUnitName(name: string): void {
  if (name.includes('/')) throw new Error(i18n.t('bills:allocation.nameSlash'));
}
