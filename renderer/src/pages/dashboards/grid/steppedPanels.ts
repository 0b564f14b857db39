import { bottom, moveElement, verticalCompactor } from 'react-grid-layout/core';
import { type DashboardPanel, GRID_COLS, MIN_PANEL_H, MIN_PANEL_W } from '../DashboardPanel.ts';
import { movedPanels } from './movedPanels.ts';

const STEPS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** The panels after an arrow key has moved one of them, or its lower right corner; null when that changes nothing. */
export function steppedPanels(
  panels: readonly DashboardPanel[],
  id: number,
  key: string,
  resizing: boolean,
): DashboardPanel[] | null {
  const [right, down] = STEPS[key] ?? [0, 0];
  const place = (distance: number) => {
    // The library writes into what it is given.
    const layout = panels.map(panel => ({ i: String(panel.id), ...panel.gridPos }));
    const panel = layout.find(({ i }) => i === String(id));
    if (!panel) return null;
    if (resizing) {
      panel.w = within(panel.w + right, MIN_PANEL_W, GRID_COLS - panel.x);
      panel.h = Math.max(MIN_PANEL_H, panel.h + down);
    } else {
      const x = within(panel.x + right, 0, GRID_COLS - panel.w);
      moveElement(layout, panel, x, Math.max(0, panel.y + down * distance), true, false, 'vertical', GRID_COLS);
    }
    return movedPanels(panels, verticalCompactor.compact(layout, GRID_COLS));
  };
  // The grid pulls a panel up again that hasn't passed the next one.
  const most = down && !resizing ? bottom(panels.map(panel => ({ i: String(panel.id), ...panel.gridPos }))) : 1;
  for (let distance = 1; distance <= most; distance++) {
    const placed = place(distance);
    if (placed) return placed;
  }
  return null;
}
