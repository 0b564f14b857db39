import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { InventoryElasticIp, InventoryListRequest } from '#common/inventoryRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import type { WorkspaceFilter } from '../workspace/productContracts.ts';
import { ResourceTableShell } from './ResourceTableShell.tsx';
import { useProductList } from './useProductList.ts';

const column = tableColumns<InventoryElasticIp>();
const options = ['eu', 'cn'].map(value => ({ value, label: value }));
const columns = column.columns([
  column.accessor('nativeId', { header: 'Address' }),
  column.accessor('regionName', {
    header: 'Region',
    enableSorting: false,
    meta: { filterVariant: 'multiSelect', filterOptions: options },
  }),
]);

const row = (id: string) => ({ id, nativeId: `eip-${id}`, provider: 'AWS', accountId: 'a', regionName: 'eu' });

let width: number;
let engine: ReturnType<typeof fakeEngine>;
const asked = () => engine.requests.map(({ body }) => body as InventoryListRequest);
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  width = 1200;
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockImplementation(() => width);
  queryClient.clear();
  await i18n.changeLanguage('en');
  engine = fakeEngine(({ body }) => {
    const { page } = (body as InventoryListRequest).paginator;
    return success({ eips: [row(`${page}-1`), row(`${page}-2`)], total: 41 });
  });
  return () => void vi.useRealTimers();
});

function List({ externalFilter }: { externalFilter: WorkspaceFilter | null }) {
  return (
    <ResourceTableShell<'eip'>
      list={useProductList('eip', externalFilter)}
      emptyMessage="No elastic IPs"
      columns={columns}
      renderDetailPanel={({ id }) => <p>{`Details of ${id}`}</p>}
      renderCompactRow={({ nativeId }) => ({ logo: null, title: nativeId })}
    />
  );
}

const list = (externalFilter: WorkspaceFilter | null = null) => (
  <QueryClientProvider client={queryClient}>
    <ToastProvider>
      <List externalFilter={externalFilter} />
    </ToastProvider>
  </QueryClientProvider>
);
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));

test('what the user asks for is sent once, and other rows begin at their first page', async () => {
  const { rerender } = render(list());
  await screen.findByText('eip-1-1');
  expect(asked()).toEqual([{ paginator: { page: 1, pageSize: 20 }, globalFilter: '', columnFilters: [] }]);

  press('Last page');
  await screen.findByText('eip-3-1');
  const box = screen.getByRole('textbox');
  for (const value of [' d', ' db', ' db ']) {
    fireEvent.change(box, { target: { value } });
    await wait(200);
  }
  await wait(400);
  expect(asked().slice(2)).toEqual([{ paginator: { page: 1, pageSize: 20 }, globalFilter: ' db ', columnFilters: [] }]);

  press('Next page');
  await wait(50);
  rerender(list({ id: 'flags', value: 'idleEip', label: 'Idle' }));
  await wait(50);
  expect(asked().at(-1)).toMatchObject({
    paginator: { page: 1 },
    columnFilters: [{ id: 'flags', value: ['idleEip'] }],
  });
});

test('an opened row stays open over pages; where there is no room for a table, rows open too', async () => {
  const { unmount } = render(list());
  await screen.findByText('eip-1-1');
  fireEvent.click(screen.getAllByRole('button', { name: 'Expand' })[0]!);
  expect(screen.getByText('Details of 1-1')).toBeTruthy();
  press('Next page');
  await screen.findByText('eip-2-1');
  expect(screen.queryByText(/^Details/)).toBeNull();
  press('Previous page');
  expect(await screen.findByText('Details of 1-1')).toBeTruthy();
  unmount();

  width = 700;
  render(list());
  fireEvent.click(await screen.findByRole('button', { name: 'eip-1-2' }));
  expect(screen.queryByRole('table')).toBeNull();
  expect(screen.getByText('Details of 1-2')).toBeTruthy();
});

test('where the open page has ceased to exist, the last one that there is opens', async () => {
  let total = 41;
  engine = fakeEngine(({ body }) => {
    const { page } = (body as InventoryListRequest).paginator;
    return success({ eips: (page - 1) * 20 < total ? [row(`${page}-1`)] : [], total });
  });
  render(list());
  await screen.findByText('eip-1-1');
  press('Last page');
  await screen.findByText('eip-3-1');
  total = 30;
  press('Refresh');
  expect(await screen.findByText('eip-2-1')).toBeTruthy();
});

test('without rows it says that there are none, or that nothing matches the search', async () => {
  engine = fakeEngine(() => success({ eips: [], total: 0 }));
  render(list());
  await screen.findByText('No elastic IPs');
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'x' } });
  await screen.findByText('No matching results');
});

test('a failure takes the place of the rows and leaves the search usable', async () => {
  engine = fakeEngine(() => ({ status: 500, data: { error: { message: 'The engine is busy' } } }));
  render(list());
  expect(await screen.findByRole('button', { name: 'Retry' })).toBeTruthy();
  expect(screen.queryByText('No elastic IPs')).toBeNull();
  const { length } = asked();
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'x' } });
  await wait(400);
  expect(asked()).toHaveLength(length + 1);
});

test('rows that can not be read again stay below the failure', async () => {
  let isBusy = false;
  engine = fakeEngine(() =>
    isBusy
      ? { status: 500, data: { error: { message: 'The engine is busy' } } }
      : success({ eips: [row('1-1')], total: 1 }),
  );
  render(list());
  await screen.findByText('eip-1-1');
  isBusy = true;
  press('Refresh');
  await screen.findByText('The engine is busy');
  expect(screen.getByText('eip-1-1')).toBeTruthy();
});
