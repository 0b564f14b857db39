import type { PanelDataSource } from './panelDataSource.ts';

/** A panel's data source as it begins, for tests. */
export const source = (fields: Partial<PanelDataSource>): PanelDataSource => ({
  type: 'vIzoze',
  uniqId: '',
  accountId: '',
  rbacAccessId: '',
  isFilterSupported: true,
  filterDimensions: [],
  ...fields,
});
