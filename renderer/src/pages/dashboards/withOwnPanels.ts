import { isSame } from '#page/api/isSame.ts';
import { withOwnChanges } from '#page/api/withOwnChanges.ts';
import type { DashboardPanel } from './DashboardPanel.ts';
import type { PanelDataSource } from './panelDataSource.ts';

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
    const changed = changedFields(was, panel);
    if (now) {
      const dataSource = withOwnSource(was.dataSource, panel.dataSource, now.dataSource);
      return [{ ...now, ...changed, dataSource }];
    }
    // One that somebody has removed comes back if it was edited here, but not if it has only moved.
    return Object.keys(changed).some(name => name !== 'gridPos') ? [panel] : [];
  });
  return withOwnChanges(({ id }) => id, before, own, stored);
}

/** The fields that differ, as they are now; one that was taken out has no value. */
function changedFields<Fields extends object>(was: Fields, now: Fields): Partial<Fields> {
  const names = Object.keys({ ...was, ...now }) as (keyof Fields)[];
  return Object.fromEntries(
    names.filter(name => !isSame(now[name], was[name])).map(name => [name, now[name]]),
  ) as Partial<Fields>;
}

/** What the rest of a data source belongs to: the filters of one account leave nothing of another. */
const subjectOf = ({ type, accountId, rbacAccessId, domainId = '', serviceName = '' }: PanelDataSource) =>
  JSON.stringify([type, accountId, rbacAccessId, domainId, serviceName]);

/**
 * One may filter a panel while another divides it. Once somebody has turned it to something else, what was made of it before
 * no longer fits.
 */
function withOwnSource(was: PanelDataSource, own: PanelDataSource, now: PanelDataSource): PanelDataSource {
  if (subjectOf(own) !== subjectOf(was)) return own;
  return subjectOf(now) === subjectOf(was) ? { ...now, ...changedFields(was, own) } : now;
}
