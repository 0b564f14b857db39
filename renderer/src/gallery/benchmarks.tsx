import '../config/theme.css';
import '../config/i18n.ts';
import { FlexRender } from '@tanstack/react-table';
import { type ReactNode, useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Line, LineChart, Tooltip, XAxis, YAxis } from 'recharts';
import { ChartTooltip } from '../components/charts/ChartTooltip.tsx';
import { DailyAxes } from '../components/charts/DailyAxes.tsx';
import { tooltipLayer } from '../components/charts/tooltipLayer.ts';
import { useChartTheme } from '../components/charts/useChartTheme.ts';
import { DataTable } from '../components/table/DataTable.tsx';
import { DataTablePagination } from '../components/table/DataTablePagination.tsx';
import { tableColumns, type TableModel, useTableModel } from '../components/table/useTableModel.ts';
import { Dialog, DialogContent, DialogTitle } from '../components/Dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../components/DropdownMenu.tsx';
import { ToastProvider } from '../components/useToast.tsx';
import { median } from './painted.ts';
import { seededRandom } from './sampleBills.ts';

const ROUNDS = 15;

interface Row {
  name: string;
  region: string;
  payment: number;
  invoice: number;
}

const random = seededRandom(10_000);
const data = Array.from({ length: 10_000 }, (_, index): Row => {
  const payment = Math.round(random() * 1e8) / 100;
  return {
    name: `resource ${Math.floor(random() * 1e6)}`,
    region: `region-${index % 24}`,
    payment,
    invoice: payment * 1.1,
  };
});
const column = tableColumns<Row>();
const columns = column.columns([
  column.accessor('name', { header: 'Name' }),
  column.accessor('region', { header: 'Region', meta: { filterVariant: 'multiSelect' } }),
  column.accessor('payment', { header: 'Payment', meta: { align: 'right' } }),
  column.accessor('invoice', { header: 'Invoice', meta: { align: 'right' } }),
]);
const initialState = { pagination: { pageIndex: 0, pageSize: 50 } };

/** The engine with no more around it than it takes to see its rows. */
function BareTable({ onReady }: { onReady: (table: TableModel<Row>) => void }) {
  const table = useTableModel<Row>({ data, columns, initialState });
  useLayoutEffect(() => onReady(table));
  return (
    <table>
      <thead>
        {table.getHeaderGroups().map(group => (
          <tr key={group.id}>
            {group.headers.map(header => (
              <th key={header.id}>
                <FlexRender header={header} />
              </th>
            ))}
          </tr>
        ))}
      </thead>
      <tbody>
        {table.getRowModel().rows.map(row => (
          <tr key={row.id}>
            {row.getVisibleCells().map(cell => (
              <td key={cell.id}>
                <FlexRender cell={cell} />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

function FullTable({ onReady }: { onReady: (table: TableModel<Row>) => void }) {
  const table = useTableModel<Row>({ data, columns, initialState });
  useLayoutEffect(() => onReady(table));
  return <DataTable table={table} toolbar enableFilters enableSorting footer={<DataTablePagination table={table} />} />;
}

/** Milliseconds until a change is on the page and laid out. */
function time(change: () => void): number {
  const start = performance.now();
  flushSync(change);
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

const pause = () => new Promise(resolve => void setTimeout(resolve, 0));

/** How many times as long the second takes as the first; they take turns, so that both meet the same machine. */
async function ratio(bare: (round: number) => number, full: (round: number) => number): Promise<number> {
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    await pause();
    times[0].push(bare(round));
    await pause();
    times[1].push(full(round));
  }
  return median(times[1]) / median(times[0]);
}

function mount(content: ReactNode) {
  const host = document.body.appendChild(document.createElement('div'));
  host.style.cssText = 'height: 600px; overflow: auto';
  const root = createRoot(host);
  return {
    render: (next: ReactNode = content) => root.render(next),
    remove: () => {
      root.unmount();
      host.remove();
    },
  };
}

async function table() {
  const tables: Record<'bare' | 'full', TableModel<Row> | undefined> = { bare: undefined, full: undefined };
  const bare = mount(<BareTable onReady={model => void (tables.bare = model)} />);
  const full = mount(
    <ToastProvider>
      <FullTable onReady={model => void (tables.full = model)} />
    </ToastProvider>,
  );
  flushSync(() => bare.render());
  flushSync(() => full.render());
  const compare = (change: (model: TableModel<Row>, round: number) => void) =>
    ratio(
      round => time(() => change(tables.bare!, round)),
      round => time(() => change(tables.full!, round)),
    );
  const sort = await compare((model, round) => model.setSorting([{ id: 'name', desc: round % 2 === 0 }]));
  const filter = await compare((model, round) => model.setGlobalFilter(String(round % 10)));
  const page = await compare((model, round) => model.setPageIndex(round + 1));
  bare.remove();
  full.remove();
  return { sort, filter, page };
}

const SERIES = Array.from({ length: 12 }, (_, index) => `series ${index + 1}`);
const days = Array.from({ length: 366 }, (_, index) => ({
  day: `day ${index}`,
  ...Object.fromEntries(SERIES.map(name => [name, 1000 * random()])),
}));
const size = { width: 1200, height: 320 };
const lines = (colors: string[]) =>
  SERIES.map((name, index) => (
    <Line key={name} dataKey={name} stroke={colors[index % colors.length]} dot={false} isAnimationActive={false} />
  ));

function BareChart() {
  return (
    <LineChart {...size} data={days}>
      <XAxis dataKey="day" />
      <YAxis />
      <Tooltip />
      {lines(['black'])}
    </LineChart>
  );
}

function TrendChart() {
  const theme = useChartTheme();
  return (
    <LineChart {...size} data={days}>
      <DailyAxes theme={theme} currency="USD" />
      <Tooltip {...tooltipLayer} content={<ChartTooltip sortByValue />} />
      {lines(theme.colors)}
    </LineChart>
  );
}

async function chart() {
  const paint = (content: ReactNode) => () => {
    const host = mount(content);
    const taken = time(() => host.render());
    host.remove();
    return taken;
  };
  return { paint: await ratio(paint(<BareChart />), paint(<TrendChart />)) };
}

/** Milliseconds that opening a dialog and a menu takes. */
async function overlays() {
  const opening = async (content: (open: boolean) => ReactNode) => {
    const host = mount(null);
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      flushSync(() => host.render(content(false)));
      await pause();
      times.push(time(() => host.render(content(true))));
      await pause();
    }
    host.remove();
    return median(times);
  };
  return {
    dialog: await opening(open => (
      <Dialog open={open}>
        <DialogContent>
          <DialogTitle>Delete the account</DialogTitle>
        </DialogContent>
      </Dialog>
    )),
    menu: await opening(open => (
      <DropdownMenu open={open}>
        <DropdownMenuTrigger>Actions</DropdownMenuTrigger>
        <DropdownMenuContent>
          {SERIES.map(name => (
            <DropdownMenuItem key={name}>{name}</DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    )),
  };
}

/** Shows the trend chart and tells what each frame took while the pointer moved over it. */
function pointer() {
  mount(<TrendChart />).render();
  const frames: number[] = [];
  let last = performance.now();
  const next = (now: number) => {
    frames.push(now - last);
    last = now;
    requestAnimationFrame(next);
  };
  requestAnimationFrame(next);
  return frames;
}

Object.assign(window, { benchmarks: { table, chart, overlays, pointer } });
