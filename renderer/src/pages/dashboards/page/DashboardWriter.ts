import { type Dashboard, DashboardService, NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { differ, type ParsedDashboard, serializeDashboard } from '../parsedDashboard.ts';

/** By dashboard: the last write that is on its way. */
const onTheirWay = new Map<string, Promise<unknown>>();

/** Waits until the engine holds what was last sent to it, also by a page that is gone. */
export async function settledWrites(dashboardId: string): Promise<void> {
  await onTheirWay.get(dashboardId)?.catch(() => undefined);
}

/** Stores one open dashboard, one write after the other. */
export class DashboardWriter {
  /** Changes with the first write of a new dashboard. */
  id: string;
  #stored: ParsedDashboard | null;
  #last: Promise<unknown> = Promise.resolve();
  #closed = false;

  constructor(id: string, stored: ParsedDashboard | null) {
    this.id = id;
    this.#stored = stored;
  }

  /** Does nothing where the engine holds the same already. */
  write(dashboard: ParsedDashboard): Promise<void> {
    return this.#next(async () => {
      if (!differ(dashboard, this.#stored)) return;
      // The engine refuses a dashboard without a name.
      const payload = { ...serializeDashboard(dashboard), id: this.id, name: dashboard.name || 'Untitled' };
      if (this.id === NEW_DASHBOARD_ID) await this.#create(payload);
      else await DashboardService.updateDashboard(this.id, payload);
      this.#stored = dashboard;
    });
  }

  /** Nothing is written any more after it. */
  remove(): Promise<void> {
    return this.#next(async () => {
      // One that never reached the engine needs no more than to be forgotten.
      if (this.id !== NEW_DASHBOARD_ID) await DashboardService.deleteDashboard(this.id);
      this.#closed = true;
    });
  }

  async #create(payload: Dashboard): Promise<void> {
    const { data } = await DashboardService.addDashboard(payload);
    const id = data?.dashboardSum?.id;
    if (id) this.id = id;
    // It exists, but under a name that we don't know: another attempt would make a second one.
    else this.#closed = true;
  }

  #next(write: () => Promise<void>): Promise<void> {
    const next = this.#last.catch(() => undefined).then(() => (this.#closed ? undefined : write()));
    this.#last = next;
    onTheirWay.set(this.id, next);
    return next;
  }
}
