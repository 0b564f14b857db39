/*
 * Renders one product's workspace with the providers it needs and answers its requests from what a
 * test hands in. It returns a simulated user, a spy for opening other products, and a way to read
 * which filters the lists were asked with. The page uses the shared query client, so tests have to
 * clear it between runs.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { vi } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import type { InventoryListRequest, InventoryProduct, InventoryStats, MetricSeries } from '#common/inventoryRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { PRODUCT_VIEWS } from '../productViews.ts';
import { ProductWorkspace } from './ProductWorkspace.tsx';

interface Answers {
  rows: object[];
  stats?: Partial<InventoryStats>;
  detail?: () => Partial<ApiResponse>;
  series?: MetricSeries;
}

/**
 * The key under which a list answer carries its rows, which differs by product.
 */
const FIELDS: Record<InventoryProduct, string> = {
  server: 'servers',
  disk: 'disks',
  oss: 'buckets',
  rds: 'databases',
  lb: 'lbs',
  eip: 'eips',
  nat: 'nats',
};

/** A product's workspace over an engine that answers what a test says. */
export function openProduct(product: InventoryProduct, { rows, stats, detail = () => success({}), series }: Answers) {
  const engine = fakeEngine(({ path }) => {
    // The test's figures come last and so override these defaults.
    if (path.endsWith('/stats')) return success({ total: 1, running: 1, cost: 0, costPrev: 0, ...stats });
    if (path.endsWith('/detail')) return detail();
    if (path.endsWith('/metrics/v2')) return success({ set: series });
    // Any other path gets the rows too, in full: the filters asked for don't narrow them.
    return success({ [FIELDS[product]]: rows, total: rows.length });
  });
  const onOpenProduct = vi.fn();
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ToastProvider>
          <ProductWorkspace {...PRODUCT_VIEWS[product]} onOpenProduct={onOpenProduct} actions={null} footnote={null} />
        </ToastProvider>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // Reads the requests made up to the moment of the call, oldest first. Only bodies with a
  // paginator count as lists, so requests for statistics or details drop out.
  const lists = () =>
    engine.requests.flatMap(({ body }) => {
      const request = body as InventoryListRequest | undefined;
      return request?.paginator ? [request.columnFilters] : [];
    });
  return { user: userEvent.setup(), lists, onOpenProduct };
}
