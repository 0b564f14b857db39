import { expect, test } from 'vitest';
import type { InventoryServer, UtilMetric } from '#common/inventoryRecords.ts';
import { fmtBw, instanceFacts, networkFacts } from './serverFacts.ts';

const text = (key: string) => key.replace(/.*\./, '');
const used = (p95: number): UtilMetric => ({ available: true, avg: 50, p95, max: 100 });
const server = (rest: Partial<InventoryServer>): InventoryServer => ({
  id: '1',
  resourceId: 'i-1',
  provider: 'AWS',
  accountId: 'a',
  active: true,
  cpuCores: 2,
  memGB: 2,
  ...rest,
});

test.each<{ case: string; row?: Partial<InventoryServer>; metrics: Record<string, UtilMetric>; facts: string[] }>([
  { case: 'idle', metrics: { cpuUtil: used(9.5), memUtil: used(29.9) }, facts: ['cpuOver blue', 'memOver blue'] },
  {
    case: 'idle, but the smallest there is',
    row: { cpuCores: 1, memGB: 1 },
    metrics: { cpuUtil: used(9.5), memUtil: used(29.9) },
    facts: [],
  },
  { case: 'just busy enough', metrics: { cpuUtil: used(10), memUtil: used(30), iopsUtil: used(79.9) }, facts: [] },
  {
    case: 'nearly used up',
    metrics: { memUtil: used(80), iopsUtil: used(80) },
    facts: ['memHigh orange', 'iopsHigh orange'],
  },
  { case: 'stopped', row: { active: false }, metrics: { memUtil: used(95) }, facts: ['stopped grey'] },
  {
    case: 'measured without a P95',
    metrics: { cpuUtil: { available: true, avg: 5, max: 90 } },
    facts: ['cpuOver blue'],
  },
  { case: 'not measured', metrics: { cpuUtil: { ...used(1), available: false } }, facts: [] },
])('a server that is $case', ({ row = {}, metrics, facts }) => {
  expect(instanceFacts(text, server(row), metrics).map(({ label, tone }) => `${label} ${tone}`)).toEqual(facts);
});

test.each([
  { cap: 10, peak: 8000, near: true },
  { cap: 10, peak: 7999, near: false },
  { cap: 0, peak: 9000, near: false },
  { cap: 10, peak: undefined, near: false },
])('a peak of $peak kbps is near a cap of $cap Mbps: $near', ({ cap, peak, near }) => {
  const metrics = { netOutKbps: { available: true, avg: 1, p95: 2, ...(peak && { max: peak }) } };
  expect(networkFacts(text, cap, metrics)).toHaveLength(near ? 1 : 0);
});

test.each([
  [999.4, '999 kbps'],
  [1000, '1 Mbps'],
  [1500, '2 Mbps'],
])('%s kbps read %s', (kbps, label) => expect(fmtBw(kbps)).toBe(label));
