/*
 * Cleans up after organisations, cost centres and mounts that go away. Both exported functions
 * hand a test on a place to removeDependents, which walks grants, budgets and reports and deletes
 * those that the test picks. Only the removal of an organisation also goes through dashboards,
 * where single panels are dropped and the dashboard itself stays.
 */
import type { Queries } from '../database.ts';
import { panelsIn } from '../panels.ts';
import { changeRecord, listRecords, removeMatching, removeRecords } from '../records.ts';

type Place = { domainId: unknown; nodeId: string };

/** Deletes what is about an organisation or any of its cost centres, and takes it off dashboards. */
export async function removeOrganisationDependents(queries: Queries, removed: string): Promise<void> {
  await removeDependents(queries, ({ domainId }) => domainId === removed);
  for (const { id, data } of await listRecords(queries, 'dashboard')) {
    // Where panelsIn yields nothing, both lists are empty and of equal length, so the dashboard is
    // left untouched.
    const panels = panelsIn(data.panels) ?? [];
    const others = panels.filter(({ dataSource }) => dataSource?.domainId !== removed);
    if (others.length === panels.length) continue;
    await changeRecord(queries, 'dashboard', id, { panels: JSON.stringify(others) });
  }
}

/** Deletes what is about these cost centres and mounts. */
export const removeUnitDependents = (queries: Queries, removed: readonly string[]): Promise<void> =>
  removeDependents(queries, ({ nodeId }) => removed.includes(nodeId));

async function removeDependents(queries: Queries, isRemoved: (place: Place) => boolean): Promise<void> {
  for (const { id, data } of await listRecords(queries, 'grant', { having: { targetType: 'unit' } })) {
    const { domainId } = data.attributes;
    if (isRemoved({ domainId, nodeId: data.targetId })) await removeRecords(queries, 'grant', [id]);
  }
  for (const { id, data } of await listRecords(queries, 'budget', { having: { targetType: 'unit' } })) {
    if (!isRemoved({ domainId: data.attributes['domainId'], nodeId: data.targetId })) continue;
    // The rules refer to the budget by its id, so they go along with it and none is left pointing
    // at nothing.
    await removeMatching(queries, 'budgetRule', { budgetId: id });
    await removeRecords(queries, 'budget', [id]);
  }
  for (const { id, data } of await listRecords(queries, 'report')) {
    // A report names its unit inside its payload, not as a target with attributes like grants and
    // budgets.
    const { domainId, unitId } = data.payload.domain;
    if (isRemoved({ domainId, nodeId: unitId })) await removeRecords(queries, 'report', [id]);
  }
}
