import { type DashboardPanel, GRID_COLS } from '../DashboardPanel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import type { AccountOption } from '../sources/usePanelAccounts.ts';

export type TemplatePanel = Omit<DashboardPanel, 'id' | 'titleAuto' | 'description'> & { description?: string };

/** The titles stay as they are: they don't follow the data source. */
export const templatePanels = (panels: TemplatePanel[]): DashboardPanel[] =>
  panels.map((panel, index) => ({ description: '', ...panel, id: index + 1, titleAuto: false }));

/** Row by row, each row as high as its highest panel. */
export function packed<Size extends { w: number; h: number }>(
  sizes: readonly Size[],
): (Size & { x: number; y: number })[] {
  let [x, y, height] = [0, 0, 0];
  return sizes.map(size => {
    if (x + size.w > GRID_COLS) [x, y, height] = [0, y + height, 0];
    const place = { ...size, x, y };
    x += size.w;
    height = Math.max(height, size.h);
    return place;
  });
}

/** What narrows the bills of an account. */
export type AccountFilters = Pick<PanelDataSource, 'filterDimensions' | 'filterTags'>;

export const accountSource = (account: AccountOption, filters: AccountFilters) => ({
  uniqId: account.id,
  accountId: account.id,
  rbacAccessId: account.rbacAccessId,
  isFilterSupported: account.isFilterSupported,
  ...filters,
});
