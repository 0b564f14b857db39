import { noAccount, type PanelDataSource } from './panelDataSource.ts';

export const GRID_COLS = 24;
export const MIN_PANEL_W = 4;
export const MIN_PANEL_H = 4;
const DEFAULT_PANEL_W = 8;
const DEFAULT_PANEL_H = 6;

/** In columns and rows of the grid. */
export interface GridPos {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface DashboardPanel {
  /** Unique within its dashboard. */
  id: number;
  title: string;
  /** The title follows the data source until the user types one. */
  titleAuto: boolean;
  /** Carried along, not shown. */
  description: string;
  /** What isn't known is drawn as a line. */
  chartType: string;
  gridPos: GridPos;
  dataSource: PanelDataSource;
}

export function nextPanelId(panels: readonly DashboardPanel[]): number {
  return 1 + Math.max(0, ...panels.map(({ id }) => id));
}

/** Beside the panels of the lowest row, or below them. */
export function calculateNextGridPos(panels: readonly DashboardPanel[]): GridPos {
  const size = { w: DEFAULT_PANEL_W, h: DEFAULT_PANEL_H };
  if (panels.length === 0) return { x: 0, y: 0, ...size };
  const y = Math.max(0, ...panels.map(({ gridPos }) => gridPos.y));
  const row = panels.filter(({ gridPos }) => gridPos.y === y);
  const used = row.reduce((sum, { gridPos }) => sum + gridPos.w, 0);
  if (used + DEFAULT_PANEL_W <= GRID_COLS) return { x: used, y, ...size };
  return { x: 0, y: y + Math.max(DEFAULT_PANEL_H, ...row.map(({ gridPos }) => gridPos.h)), ...size };
}

export function createNewPanel(id: number, panels: readonly DashboardPanel[]): DashboardPanel {
  return {
    id,
    title: 'New panel',
    titleAuto: true,
    description: '',
    chartType: 'line',
    gridPos: calculateNextGridPos(panels),
    dataSource: { type: 'vIzoze', ...noAccount },
  };
}
