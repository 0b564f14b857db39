import { noAccount, type PanelDataSource } from './panelDataSource.ts';

/** A panel's data source as it begins, for tests. */
export const source = (fields: Partial<PanelDataSource>): PanelDataSource => ({
  type: 'vIzoze',
  ...noAccount,
  ...fields,
});
