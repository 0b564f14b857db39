import type { PanelDataSource } from '../panelDataSource.ts';
import type { AccountOption } from './usePanelAccounts.ts';

/**
 * What a choice of account sets: filters of another account don't fit it, nor does what else is given. Of the same account
 * another share is chosen, as after one was renewed, and what the panel shows of it stays.
 */
export function accountFields(
  { id, rbacAccessId, grantedPart, isFilterSupported }: AccountOption,
  source: PanelDataSource,
  ofAnother?: Partial<PanelDataSource>,
): Partial<PanelDataSource> {
  const granted = { rbacAccessId, grantedPart, isFilterSupported };
  if (id === source.accountId) return granted;
  return { ...granted, uniqId: id, accountId: id, filterDimensions: [], filterTags: undefined, ...ofAnother };
}
