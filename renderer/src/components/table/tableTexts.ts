/*
 * Gives tables their wording in the style that the nearest provider sets, or in the general one
 * without a provider. A single list of keys serves both styles, and its names are also the type of
 * what may be asked for, so a misspelt name fails to compile. The hook joins the context with the
 * translator and hands back the lookup together with the style.
 */
import { createContext, useContext } from 'react';
import { useTranslation } from 'react-i18next';

/** Tables look and behave alike but for a few points; the resource inventory's tables are of the second kind. */
export type TableStyle = 'general' | 'inventory';

/** Set around a table, its toolbar or a menu used alone. */
export const TableStyleContext = createContext<TableStyle>('general');

/** Key in "bills:table", key in "common", English text. */
const texts = {
  search: ['search', 'table.search', 'Search…'],
  clearSearch: ['clearSearch', 'table.clearSearch', 'Clear search'],
  refresh: ['refresh', 'table.refresh', 'Refresh'],
  refreshSuccess: ['refreshSuccess', 'table.refreshSuccess', 'Refreshed'],
  refreshFailed: ['refreshFailed', 'table.refreshFailed', 'Refresh failed'],
  filter: ['filter', 'table.filter', 'Filter'],
  back: ['back', 'table.back', 'Back'],
  reset: ['reset', 'table.reset', 'Reset'],
  sort: ['sort', 'table.sort', 'Sort'],
  noSort: ['noSort', 'table.noSort', 'No sorting applied'],
  addSort: ['addSort', 'table.addSort', 'Add sort'],
  resetSort: ['resetSort', 'table.resetSort', 'Reset sorting'],
  removeSort: ['removeSort', 'table.removeSort', 'Remove'],
  asc: ['asc', 'table.asc', 'Asc'],
  desc: ['desc', 'table.desc', 'Desc'],
  columns: ['columns', 'table.columns', 'Columns'],
  selectedCount: ['selectedCount', 'faceted.selected', '{{count}} selected'],
  searchOptions: ['searchOptions', 'faceted.search', 'Search options…'],
  noOptions: ['noOptions', 'faceted.noOptions', 'No options'],
  clearFilter: ['clearFilter', 'faceted.clearFilter', 'Clear filter'],
  loading: ['loading', 'state.loading', 'Loading…'],
  empty: ['empty', 'state.empty', 'No data'],
} as const;

export type TableText = keyof typeof texts;
/**
 * Of the English texts only `selectedCount` has a place for `count`.
 */
export type TableTexts = (name: TableText, values?: { count: number }) => string;

export function useTableTexts(): { style: TableStyle; text: TableTexts } {
  const style = useContext(TableStyleContext);
  const { t } = useTranslation('common');
  const text: TableTexts = (name, values) => {
    const [general, inventory, english] = texts[name];
    // For `noOptions` the general style asks for "bills:table.noOptions", the inventory for
    // "common:faceted.noOptions". The prefix in the key decides over the namespace given to
    // `useTranslation`. Only the inventory's lookup has the English text to fall back on when its
    // key is missing.
    return style === 'general'
      ? t(`bills:table.${general}`, { ...values })
      : t(`common:${inventory}`, { ...values, defaultValue: english });
  };
  return { style, text };
}
