import type { DashboardPanel } from '../DashboardPanel.ts';

/** What a template hands to the page of a new dashboard, as the state of its address. */
export interface DashboardSeed {
  seedName?: string;
  seedPanels?: DashboardPanel[];
}

/** The dashboards made from seeds: who goes back to one finds its dashboard and doesn't make another. */
export const createdFrom = new WeakMap<DashboardSeed, string>();
