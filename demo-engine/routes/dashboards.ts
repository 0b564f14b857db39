/*
 * Stores, lists, changes and deletes the dashboards of a caller. A new record gets its owner from
 * the call, and the routes for a single dashboard go through ownDashboard before they read or
 * write. Only name, desc and panels are stored, with the panels kept as plain text.
 */
import { z } from 'zod';
import { type Caller, ownerOf, ownRecord, ownRecords } from '../access.ts';
import { addRecord, changeRecord, removeRecords, type Stored } from '../records.ts';
import { route, type Route } from '../router.ts';
import { text } from './inputs.ts';

const body = z.object({
  // The engine doesn't look into the panels.
  dashboard: z.object({ name: z.string().min(1, 'A name is missing'), desc: text, panels: text }),
});

const all = '/v1/qan/dashboards';
/**
 * The const assertion keeps the path a literal type instead of a plain string.
 */
const one = `${all}/:dashboardId` as const;

const ownDashboard = (call: Caller, id: string) => ownRecord(call, 'dashboard', id, 'Dashboard');

/**
 * Leaves the panels out, so the list and the answer to a creation stay short; reading one
 * dashboard returns them.
 */
const summary = ({ id, data: { name, desc }, updatedAt }: Stored<'dashboard'>) => ({ id, name, desc, updatedAt });

/** Pages of charts that users put together. */
export const dashboards: Route[] = [
  route('GET', all, {}, async call => ({ dashboards: (await ownRecords(call, 'dashboard')).map(summary) })),

  route('POST', all, { body }, async call => ({
    dashboardSum: summary(
      await addRecord(call.engine.database, 'dashboard', call.body.dashboard, { owner: ownerOf(call) }),
    ),
  })),

  route('GET', one, {}, async call => {
    const { id, data } = await ownDashboard(call, call.params.dashboardId);
    return { dashboard: { id, ...data } };
  }),

  route('PUT', one, { body }, async call => {
    const { id } = await ownDashboard(call, call.params.dashboardId);
    await changeRecord(call.engine.database, 'dashboard', id, call.body.dashboard);
  }),

  route('DELETE', one, {}, async call => {
    const { id } = await ownDashboard(call, call.params.dashboardId);
    await removeRecords(call.engine.database, 'dashboard', [id]);
  }),
];
