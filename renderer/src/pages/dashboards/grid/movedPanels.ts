import type { Layout } from 'react-grid-layout';
import type { DashboardPanel } from '../DashboardPanel.ts';

/** The panels where the grid has put them; null when they all stand there already. */
export function movedPanels(panels: readonly DashboardPanel[], layout: Layout): DashboardPanel[] | null {
  const places = new Map(layout.map(({ i, x, y, w, h }) => [i, { x, y, w, h }]));
  let moved = false;
  const next = panels.map(panel => {
    const { x, y, w, h } = panel.gridPos;
    const gridPos = places.get(String(panel.id));
    if (!gridPos || (gridPos.x === x && gridPos.y === y && gridPos.w === w && gridPos.h === h)) return panel;
    moved = true;
    return { ...panel, gridPos };
  });
  return moved ? next : null;
}
