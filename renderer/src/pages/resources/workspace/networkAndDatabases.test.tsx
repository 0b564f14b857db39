import { QueryClientProvider } from '@tanstack/react-query';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import type {
  InventoryDatabase,
  InventoryDetail,
  InventoryElasticIp,
  InventoryListRequest,
  InventoryLoadBalancer,
  InventoryNatGateway,
  InventoryProduct,
  InventoryStats,
} from '#common/inventoryRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { PRODUCT_VIEWS } from '../productViews.ts';
import { ProductWorkspace } from './ProductWorkspace.tsx';

beforeAll(() => i18n.changeLanguage('en'));
beforeEach(() => {
  cleanup();
  queryClient.clear();
});

interface Answers {
  rows: object[];
  stats?: Partial<InventoryStats>;
  detail?: () => Partial<ApiResponse>;
}

const FIELDS: Partial<Record<InventoryProduct, string>> = { rds: 'databases', lb: 'lbs', eip: 'eips', nat: 'nats' };

function openProduct(product: InventoryProduct, { rows, stats, detail = () => success({}) }: Answers) {
  const engine = fakeEngine(({ path }) => {
    if (path.endsWith('/stats')) return success({ total: 1, running: 1, cost: 0, costPrev: 0, ...stats });
    if (path.endsWith('/detail')) return detail();
    if (path.endsWith('/metrics/v2')) return success({ set: null });
    return success({ [FIELDS[product]!]: rows, total: rows.length });
  });
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ToastProvider>
          <ProductWorkspace {...PRODUCT_VIEWS[product]} onOpenProduct={() => {}} actions={null} footnote={null} />
        </ToastProvider>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const lists = () =>
    engine.requests.flatMap(({ body }) => {
      const request = body as InventoryListRequest | undefined;
      return request?.paginator ? [request.columnFilters] : [];
    });
  return { user: userEvent.setup(), lists };
}

const common = { id: '1', nativeId: 'n-1', provider: 'AWS', accountId: 'a', currency: 'USD' };
const open = async (user: ReturnType<typeof userEvent.setup>) =>
  user.click(await screen.findByRole('button', { name: /Expand|n-1|192/ }));
/** The whole text of a tile. */
const tile = (label: string) => screen.getByTitle(label).parentElement!.textContent;

test('a finding on databases narrows the list, and the same bar of the chart sets it free again', async () => {
  const { user, lists } = openProduct('rds', {
    rows: [common],
    stats: { avgCpu: 19.99, signals: { lowCpuCount: 3, cpuMetricCount: 12 } },
  });
  await user.click(await screen.findByRole('button', { name: /Low CPU utilization.*3\/12/ }));
  await vi.waitFor(() => expect(lists().at(-1)).toEqual([{ id: 'flags', value: ['cpuOver'] }]));

  await user.click(screen.getByText('Flags'));
  await user.click(screen.getByTitle('cpuOver'));
  expect(screen.queryByRole('button', { pressed: true })).toBeNull();
});

test('an opened database tells every finding; a memory that is short wins over one too large', async () => {
  const row: InventoryDatabase = { ...common, active: false, flags: ['stopped', 'iopsHigh', 'memOver', 'memHigh'] };
  const metrics = { memUtil: { available: true, avg: 90, max: 130.5 } };
  const { user } = openProduct('rds', {
    rows: [row],
    detail: () => success({ metrics, trendMetricIds: { mem: 'm' }, cost: { available: false } }),
  });
  await open(user);
  await screen.findByText('IOPS high');
  screen.getByText('Stopped');
  expect(screen.getByText('90.00%').className).toContain('text-orange');
  expect(tile('Memory util')).toBe('Memory util90.00%130.50% peak');
  expect(tile('CPU util')).toBe('CPU util-');
  expect(screen.queryByText(/Show CPU/)).toBeNull();
});

test('types of load balancers are filtered by their codes, and a new one goes by its own', async () => {
  const row: InventoryLoadBalancer = { ...common, lbType: 'gwlb', backendTotal: 4 };
  const lbType = [
    { label: 'alb', value: 2 },
    { label: 'gwlb', value: 1 },
  ];
  const { user, lists } = openProduct('lb', { rows: [row], stats: { distribution: { lbType } } });
  await user.click(await screen.findByRole('button', { name: /^ALB/ }));
  await vi.waitFor(() => expect(lists().at(-1)).toEqual([{ id: 'lbType', value: ['alb'] }]));
  expect(screen.getAllByText('gwlb')).not.toHaveLength(0);
});

test('an address without details still shows what its row knows, and asks again', async () => {
  const row: InventoryElasticIp = {
    ...common,
    publicIp: '192.0.2.1',
    metrics: { outBits: { available: true, avg: 1, max: 1500 } },
  };
  let broken = true;
  const detail: InventoryDetail = { cost: { available: true, payment: 12.5, chargeItems: [{ code: 'Traffic' }] } };
  const { user } = openProduct('eip', {
    rows: [row],
    detail: () => (broken ? { status: 500, data: { code: 500, message: 'down' } } : success(detail)),
  });
  await open(user);
  await screen.findByText('Failed to load detail');
  screen.getByText('Unattached (idle)');
  expect(tile('Out bandwidth · peak')).toBe('Out bandwidth · peak1.5 Kbps');

  broken = false;
  await user.click(screen.getByRole('button', { name: 'Retry' }));
  await screen.findByText('Traffic');
});

test('a gateway without addresses, and a metric that the page has no name for', async () => {
  const row: InventoryNatGateway = {
    ...common,
    mrn: 'mrn',
    flags: ['idleNat'],
    metrics: {
      connWaterPct: { available: true, avg: 40, max: 60 },
      throughput: { available: true, avg: 0, max: 123_456_789 },
      portAllocErr: { available: true, avg: 0, max: 0 },
    },
  };
  const { user } = openProduct('nat', {
    rows: [row],
    detail: () => success({ accountId: 'a', trendMetrics: [{ id: 'x', label: 'resource.natPackets' }] }),
  });
  await open(user);
  await screen.findByText('resource.natPackets');
  screen.getByText('Idle NAT');
  expect(tile('Throughput · peak')).toBe('Throughput · peak123.46 Mbps');
  expect(tile('Port alloc fail · Total')).toBe('Port alloc fail · Total0');
  expect(tile('Conn watermark · P95')).toBe('Conn watermark · P95-');
});
