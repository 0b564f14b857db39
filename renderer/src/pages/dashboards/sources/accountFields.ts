import type { PanelDataSource } from '../panelDataSource.ts';
import type { AccountOption } from './usePanelAccounts.ts';

/** What a choice of account sets: filters of another account don't fit it. */
export const accountFields = ({ id, rbacAccessId, isFilterSupported }: AccountOption): Partial<PanelDataSource> => ({
  uniqId: id,
  accountId: id,
  rbacAccessId,
  isFilterSupported,
  filterDimensions: [],
  filterTags: undefined,
});
