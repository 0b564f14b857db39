/*
 * Runs the workspaces of databases, load balancers, elastic IPs and NAT gateways against a fake
 * engine, and checks both what the page shows and which column filters it asks for. Each test
 * opens one product with its own rows, and most then open the row to read its details. The tiles
 * are compared as whole texts, so label, value and peak run together without spaces.
 */
import { cleanup, screen } from '@testing-library/react';
import type userEvent from '@testing-library/user-event';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type {
  InventoryDatabase,
  InventoryDetail,
  InventoryElasticIp,
  InventoryLoadBalancer,
  InventoryNatGateway,
} from '#common/inventoryRecords.ts';
import { success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { openProduct } from './openProduct.tsx';

beforeAll(() => i18n.changeLanguage('en'));
// The query client is shared by the tests; without clearing it, one test could be served the
// answers of another. The old page is unmounted first.
beforeEach(() => {
  cleanup();
  queryClient.clear();
});

const common = { id: '1', nativeId: 'n-1', provider: 'AWS', accountId: 'a', currency: 'USD' };
/**
 * Matches the row's button by the word Expand, by the native id in common, or by the start of an
 * address.
 */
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
  // The request follows the click with a delay, hence the wait. Only the latest list counts, as
  // earlier ones were asked without the filter.
  await vi.waitFor(() => expect(lists().at(-1)).toEqual([{ id: 'flags', value: ['cpuOver'] }]));

  await user.click(screen.getByText('Flags'));
  await user.click(screen.getByTitle('cpuOver'));
  // No button is left pressed, so the finding has let go of the filter although it was the bar
  // that was clicked.
  expect(screen.queryByRole('button', { pressed: true })).toBeNull();
});

test('an opened database tells every finding; a memory that is short wins over one too large', async () => {
  // Carries memOver and memHigh at once, which is the conflict that the colour of the average
  // settles below.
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
  // A peak above 100 is written as it is, not capped: 130.5 becomes 130.50%.
  expect(tile('Memory util')).toBe('Memory util90.00%130.50% peak');
  expect(tile('CPU util')).toBe('CPU util—');
  // The details name a trend for memory alone, so there is nothing to offer for the CPU.
  expect(screen.queryByText(/Show CPU/)).toBeNull();
});

test('types of load balancers are filtered by their codes, and a new one goes by its own', async () => {
  const row: InventoryLoadBalancer = { ...common, lbType: 'gwlb', backendTotal: 4 };
  const lbType = [
    { label: 'alb', value: 2 },
    { label: 'gwlb', value: 1 },
  ];
  const { user, lists } = openProduct('lb', { rows: [row], stats: { distribution: { lbType } } });
  // The bar is found by its label ALB, while the filter carries the code alb.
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
  // The engine reads this on each request, so flipping it later lets the retry succeed on the same
  // page.
  let broken = true;
  const detail: InventoryDetail = { cost: { available: true, payment: 12.5, chargeItems: [{ code: 'Traffic' }] } };
  const { user } = openProduct('eip', {
    rows: [row],
    detail: () => (broken ? { status: 500, data: { code: 500, message: 'down' } } : success(detail)),
  });
  await open(user);
  await screen.findByText('Failed to load detail');
  screen.getByText('Unattached (idle)');
  // The peak of 1500 bits is divided by 1000, not 1024, which gives 1.5 Kbps.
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
  // The flag idleNat is a finding, so the note that there are none must be absent.
  expect(screen.queryByText('No actionable signals')).toBeNull();
  // 123,456,789 divided by a million and rounded to two places is 123.46.
  expect(tile('Throughput · peak')).toBe('Throughput · peak123.46 Mbps');
  expect(tile('Port alloc fail · Total')).toBe('Port alloc fail · Total0');
  // This metric has an average and a maximum but no p95, and neither of them stands in for it.
  expect(tile('Conn watermark · P95')).toBe('Conn watermark · P95—');
});
