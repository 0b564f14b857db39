/*
 * Runs the workspaces of servers, disks and buckets against a fake engine. The tests cover which
 * findings filter the list and which lead to another product, and what an opened row makes of its
 * details, including costs, disks or metrics that are absent. Each starts from a small row and
 * adds only the fields that its case turns on.
 */
import { cleanup, screen, within } from '@testing-library/react';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { InventoryBucket, InventoryDetail, InventoryDisk, InventoryServer } from '#common/inventoryRecords.ts';
import { success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { openProduct } from './openProduct.tsx';

// The tests look elements up by their English texts.
beforeAll(() => i18n.changeLanguage('en'));
// Unmounts the last page and drops its cached answers, so that each test reads its own from the
// fake engine.
beforeEach(() => {
  cleanup();
  queryClient.clear();
});

const common = { id: '1', provider: 'AWS', accountId: 'a', accountName: 'Shop', currency: 'USD' };
const server: InventoryServer = {
  ...common,
  resourceId: 'i-1',
  active: true,
  cpuCores: 4,
  memGB: 8,
};

test("a server's findings filter the list, those of other products open these", async () => {
  const { user, lists, onOpenProduct } = openProduct('server', {
    rows: [server],
    stats: { avgCpu: 19.99, signals: { lowCpuCount: 7, cpuMetricCount: 42, stoppedCount: 2, orphanDiskCount: 3 } },
  });
  // The finding counts 7 low servers among the 42 that have a CPU metric.
  await screen.findByRole('button', { name: /Low CPU utilization.*7\/42/ });
  const stopped = screen.getByRole('button', { name: /Stopped/ });
  await user.click(stopped);
  await vi.waitFor(() => expect(lists().at(-1)).toEqual([{ id: 'flags', value: ['stopped'] }]));
  // Orphan disks belong to another product, so this click calls onOpenProduct and leaves the
  // filter alone: the stopped finding is still pressed afterwards. Only a second click on that one
  // frees it.
  await user.click(screen.getByRole('button', { name: /Orphan disk/ }));
  expect(onOpenProduct).toHaveBeenCalledWith('disk');
  expect(stopped.getAttribute('aria-pressed')).toBe('true');
  await user.click(stopped);
  expect(stopped.getAttribute('aria-pressed')).toBe('false');
});

test('an opened server shows its parts, and only those that there are', async () => {
  // The parts add up: 20 for computing and 10 for the network make the 30 in total.
  const detail: InventoryDetail = {
    totalCost: { available: true, payment: 30 },
    computeCost: { available: true, payment: 20 },
    netCost: { available: true, payment: 10 },
    disks: [{ diskId: 'd-0', isSystem: true, sizeGB: 40, category: 'gp3' }],
    hasEip: true,
    eips: [{ ipAddress: '192.0.2.1', bandwidthMbps: 10, chargeType: '' }],
    netChargeType: 'PayByTraffic',
    metrics: { netOutKbps: { available: true, avg: 1, p95: 2000, max: 9000 } },
  };
  const { user } = openProduct('server', { rows: [server], detail: () => success(detail) });
  await user.click(await screen.findByRole('button', { name: /i-1/ }));
  await screen.findByText('40 GB · gp3');
  // The address has 10 Mbps, that is 10,000 Kbps. The peak of 9000 is 90% of it, while the p95 of
  // 2000 is only 20%, so of these figures the peak alone is near the cap.
  screen.getByText('Bandwidth near cap');
  // The only disk is the system disk, so the part for data disks has nothing to unfold and its
  // button is disabled.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: /Data disks.*No data disk.*—/ }).disabled).toBe(true);

  await user.click(screen.getByRole('button', { name: /Network · Public/ }));
  screen.getByText('192.0.2.1');
  expect(screen.queryByText('PayByTraffic')).toBeNull();
});

test('a subscribed server that falls due later in the month shows no amount for its instance, neither do its details', async () => {
  // The payment of 0 comes with available set to false, which has to read as a dash and not as
  // $0.00. The total is then the network's 10 alone.
  const detail: InventoryDetail = {
    totalCost: { available: true, payment: 10 },
    computeCost: { available: false, payment: 0 },
    netCost: { available: true, payment: 10 },
  };
  const { user } = openProduct('server', { rows: [server], detail: () => success(detail) });
  await user.click(await screen.findByRole('button', { name: /i-1/ }));
  await screen.findByText('Compute — · Network $10.00');
});

test('a disk without a server is an orphan, whatever the engine flagged; its bars of types filter nothing', async () => {
  // Names no server and has no flags, so the orphan verdict below can only come from the missing
  // server.
  const disk: InventoryDisk = { ...common, nativeId: 'vol-1', sizeGB: 20, iops: 12_000 };
  const { user } = openProduct('disk', {
    rows: [disk],
    stats: { distribution: { category: [{ label: 'gp3', value: 1 }] } },
    detail: () => success({ cost: { available: true, payment: 3, chargeItems: [{ code: 'gp3 storage' }] } }),
  });
  expect((await screen.findByRole<HTMLButtonElement>('button', { name: /^gp3/ })).disabled).toBe(true);
  // The statistics carry no signals, so the figures report nothing, although the opened disk is
  // called an orphan further down.
  screen.getByText('No issues flagged');
  await user.click(screen.getByRole('button', { name: /vol-1/ }));
  await screen.findByText('gp3 storage');
  screen.getByText('Orphan disk');
  screen.getByText('Unattached (orphan)');
  expect(screen.queryByText('Disk utilization metrics pending')).toBeNull();
});

test('a bucket is public by its access list, and its traffic is charted in megabytes', async () => {
  // Neither flag speaks of access; Public follows from the acl value public-read.
  const bucket: InventoryBucket = {
    ...common,
    nativeId: 'media',
    name: 'media',
    mrn: 'mrn',
    acl: 'public-read',
    flags: ['bucketEmpty', 'bucketCold'],
    storageBytes: 1536,
    metrics: { requests: { available: true, avg: 1, max: 2, sum: 1234 } },
  };
  // A single point of five million bytes; the chart's title has to name MB as its unit.
  const set = { metricsList: [{ timestamps: ['2026-03-01'], values: [5_000_000] }] };
  const { user } = openProduct('oss', {
    rows: [bucket],
    detail: () => success({ accountId: 'a', trendMetrics: [{ id: 'internetsend', label: 'resource.ossOutBytes' }] }),
    series: set,
  });
  await user.click(await screen.findByRole('button', { name: /media/ }));
  await screen.findByText('Out traffic (MB)');
  const verdicts = within(screen.getByText('Payable this month').parentElement!);
  // The verdicts have an order of their own: Cold access comes before Empty although the flags
  // name bucketEmpty first.
  expect(verdicts.getAllByText(/Public|Cold access|Empty/).map(({ textContent }) => textContent)).toEqual([
    'Public',
    'Cold access',
    'Empty',
  ]);
  // The month's requests are the sum, 1234, not the average or the maximum. The expected text is
  // formatted by the same locale call, so it holds whatever locale the tests run in.
  expect(screen.getByTitle('Requests (mo)').parentElement!.textContent).toBe(`Requests (mo)${(1234).toLocaleString()}`);
  // The row has no metric for traffic, which shows as a dash rather than as zero.
  expect(screen.getByTitle('Out traffic (mo)').parentElement!.textContent).toBe('Out traffic (mo)—');
});
