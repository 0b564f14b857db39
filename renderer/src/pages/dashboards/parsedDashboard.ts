import { type Dashboard, NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { isSame } from '#page/api/isSame.ts';
import { createNewPanel, type DashboardPanel } from './DashboardPanel.ts';

/** A dashboard as the page works with it. */
export interface ParsedDashboard extends Omit<Dashboard, 'panels'> {
  /** As they were added; where one stands follows from its position alone. */
  panels: DashboardPanel[];
}

export const blankDashboard = (name = ''): ParsedDashboard => ({ id: NEW_DASHBOARD_ID, name, desc: '', panels: [] });

export function parseDashboard({ id, name, desc, panels }: Dashboard): ParsedDashboard {
  return { id, name, desc, panels: inOrder(readPanels(panels) ?? []) };
}

/** In the order in which they were added. */
export const inOrder = (panels: readonly DashboardPanel[]) => panels.toSorted((one, other) => one.id - other.id);

/** False where saving the parsed dashboard would destroy panels that another version wrote. */
export const isReadable = ({ panels }: Dashboard): boolean => readPanels(panels) !== null;

export function serializeDashboard({ id, name, desc, panels }: ParsedDashboard): Dashboard {
  return { id, name, desc, panels: JSON.stringify(panels) };
}

export const differ = (a: ParsedDashboard | null, b: ParsedDashboard | null): boolean => !isSame(a, b);

type StoredPanel = Partial<DashboardPanel> | null;

function readPanels(text: string): DashboardPanel[] | null {
  if (!text || text === '{}') return [];
  try {
    const stored: unknown = JSON.parse(text);
    if (!Array.isArray(stored) || !stored.every(panel => typeof panel === 'object' && panel)) return null;
    return stored.map(completePanel);
  } catch {
    return null;
  }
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
