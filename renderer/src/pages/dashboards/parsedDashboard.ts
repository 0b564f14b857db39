import { type Dashboard, NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { isSame } from '#page/api/isSame.ts';
import { createNewPanel, type DashboardPanel } from './DashboardPanel.ts';

/** A dashboard as the page works with it. */
export interface ParsedDashboard extends Omit<Dashboard, 'panels'> {
  /** As they were added; where one stands follows from its position alone. */
  panels: DashboardPanel[];
}

export const blankDashboard = (name = ''): ParsedDashboard => ({ id: NEW_DASHBOARD_ID, name, desc: '', panels: [] });

/** Throws where panels can't be read: the next edit of an empty dashboard would be stored in their place. */
export function parseDashboard({ id, name, desc, panels }: Dashboard): ParsedDashboard {
  return { id, name, desc, panels: readPanels(panels).map(completePanel) };
}

export function serializeDashboard({ id, name, desc, panels }: ParsedDashboard): Dashboard {
  return { id, name, desc, panels: JSON.stringify(panels) };
}

export const differ = (a: ParsedDashboard | null, b: ParsedDashboard | null): boolean => !isSame(a, b);

type StoredPanel = Partial<DashboardPanel> | null;

function readPanels(text: string): StoredPanel[] {
  if (!text || text === '{}') return [];
  const stored: unknown = JSON.parse(text);
  if (!Array.isArray(stored)) throw new TypeError('These panels are of another version');
  return stored;
}

/** What a stored panel lacks is as in a new one: the page counts on every member. */
function completePanel(stored: StoredPanel, place: number): DashboardPanel {
  const blank = createNewPanel(place + 1, []);
  return {
    ...blank,
    ...stored,
    gridPos: { ...blank.gridPos, ...stored?.gridPos },
    dataSource: { ...blank.dataSource, ...stored?.dataSource },
  };
}
