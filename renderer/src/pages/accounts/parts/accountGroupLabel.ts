import { i18n } from '#page/config/i18n.ts';

/** How an account's default grouping is called. */
export const accountGroupLabel = (groupBy: string): string =>
  i18n.t(`group.${groupBy}`, { ns: 'account', defaultValue: groupBy });
