import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { Power, Unplug } from 'lucide-react';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { InventoryStats } from '#common/inventoryRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import type { WorkspaceFilter } from '../workspace/productContracts.ts';
import { type ProductFigures, StatisticsStrip } from './StatisticsStrip.tsx';
import { seriesOf } from './utilisationSeries.ts';

const stats: InventoryStats = { total: 3, running: 3, cost: 10, costPrev: 5 };
const idle = { id: 'flags', value: 'idleEip', label: 'Idle' };
const figures: ProductFigures = {
  items: [{ id: 'cost', label: 'Bill', value: '$10.00' }],
  alerts: [
    { id: 'idle', label: 'Idle addresses', count: 2, tone: 'high', icon: Unplug, filter: idle },
    { id: 'disks', label: 'Lost disks', count: 1, tone: 'low', icon: Power, go: 'disk' },
  ],
  dims: [
    {
      key: 'region',
      label: 'Region',
      filterId: 'regionName',
      entries: Array.from({ length: 12 }, (_, index) => ({ label: `region ${index}`, value: index % 6 })),
    },
    { key: 'flag', label: 'Flags', filterId: 'flags', entries: [{ label: 'Idle', value: 2, fv: 'idleEip' }] },
    { key: 'size', label: 'Size', entries: [{ label: 'large', value: 0 }] },
  ],
};

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  fakeEngine(() => success(stats));
});

function show(described: ProductFigures = figures) {
  const chosen: (WorkspaceFilter | null)[] = [];
  const onOpenProduct = vi.fn();
  function Strip() {
    const [filter, setFilter] = useState<WorkspaceFilter | null>(null);
    const change = (next: WorkspaceFilter | null) => {
      chosen.push(next);
      setFilter(next);
    };
    return (
      <StatisticsStrip
        product="eip"
        describe={() => described}
        filter={filter}
        onFilterChange={change}
        onOpenProduct={onOpenProduct}
        actions={null}
        footnote={null}
      />
    );
  }
  render(
    <QueryClientProvider client={queryClient}>
      <Strip />
    </QueryClientProvider>,
  );
  return { chosen, onOpenProduct };
}

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
const isOn = (name: RegExp) => screen.getByRole('button', { name }).getAttribute('aria-pressed') === 'true';

test('an alert and the bar of the same flag set one filter, and either clears it', async () => {
  const { chosen, onOpenProduct } = show();
  await screen.findByText('To review');
  fireEvent.click(screen.getByRole('radio', { name: 'Flags' }));
  press(/^Idle addresses/);
  expect([isOn(/^Idle addresses/), isOn(/^Idle2/)]).toEqual([true, true]);
  press(/^Idle2/);
  expect(isOn(/^Idle addresses/)).toBe(false);
  press(/^Idle2/);
  press('Clear filter');
  expect(chosen).toEqual([idle, null, idle, null]);

  press(/^Lost disks/);
  expect(onOpenProduct).toHaveBeenCalledWith('disk');
  expect(chosen).toHaveLength(4);
});

test('a filter shows in the view of utilisation, too', async () => {
  const { chosen } = show({ ...figures, util: { scatter: [] } });
  await screen.findByText('To review');
  press(/^Idle addresses/);
  press('Clear filter');
  expect(chosen).toEqual([idle, null]);
});

test('the eight largest bars stand in the order of their size, equal ones in that of the engine', async () => {
  show();
  await screen.findByText('To review');
  const bars = screen.getAllByRole('listitem').map(({ textContent }) => textContent);
  expect(bars).toEqual(['5', '11', '4', '10', '3', '9', '2', '8'].map(index => `region ${index}${Number(index) % 6}`));
  fireEvent.click(screen.getByRole('radio', { name: 'Size' }));
  expect(screen.getByRole<HTMLButtonElement>('button', { name: /^large/ }).disabled).toBe(true);
});

test('only a product that flags things says that there is nothing to see', async () => {
  const { alerts: _alerts, ...unflagged } = figures;
  show({ ...unflagged, alerts: [] });
  expect(await screen.findByText('No issues flagged')).toBeTruthy();
});

test('a point that is short of memory counts as that, however idle its processor', () => {
  const point = (cpu: number, mem: number) => ({ name: `${cpu}/${mem}`, cpu, mem });
  const [short, edge, lazy] = [point(5, 80), point(20, 50), point(19.99, 50)];
  expect(seriesOf([short, edge, lazy])).toEqual({ memoryHigh: [short], cpuLow: [lazy], normal: [edge] });
});
