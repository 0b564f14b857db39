import { isSame } from '#page/api/isSame.ts';
import { withOwnChanges } from '#page/api/withOwnChanges.ts';
import type { DashboardPanel } from './DashboardPanel.ts';

/**
 * Puts what was made of panels, from `before` to `after`, into the panels as they are stored now. What others have changed
 * of the same panel stays: panels move by themselves when others do, and that must not bring back an old title.
 */
export function withOwnPanels(
  before: readonly DashboardPanel[],
  after: readonly DashboardPanel[],
  stored: readonly DashboardPanel[],
): DashboardPanel[] {
  const [old, there] = [before, stored].map(panels => new Map(panels.map(panel => [panel.id, panel])));
  const own = after.flatMap(panel => {
    const [was, now] = [old!.get(panel.id), there!.get(panel.id)];
    if (!was) return [panel];
    const changes = Object.entries(panel).filter(([name, value]) => !isSame(value, was[name as keyof DashboardPanel]));
    if (now) return [{ ...now, ...Object.fromEntries(changes) }];
    // One that somebody has removed comes back if it was edited here, but not if it has only moved.
    return changes.some(([name]) => name !== 'gridPos') ? [panel] : [];
  });
  return withOwnChanges(({ id }) => id, before, own, stored);
}
