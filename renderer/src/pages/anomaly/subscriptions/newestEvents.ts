import type { TableQueryScope } from '#common/billRequests.ts';

export const EVENTS_PAGE = 10;

/** One page of a history, the newest entry first. */
export const newestEvents = (page: number): { scope: TableQueryScope } => ({
  scope: {
    paginator: { page, pageSize: EVENTS_PAGE },
    sort: { column: 'alertedAt', desc: true },
    globalFilter: { query: '' },
    columnFilters: '[]',
  },
});
