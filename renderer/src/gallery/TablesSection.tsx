/*
 * Renders one table of invented bill groups in many situations: sorted, paged, very long, loading,
 * failed, empty, refreshing and dense. Rows are generated once at module load and share one set of
 * column definitions. GroupTable builds the table model from data and options, then passes it to
 * DataTable with defaults that callers can override. A last specimen shows single cells outside a
 * table.
 */
import { useMemo, useState } from 'react';
import { discountRate, formatCurrency } from '#common/money.ts';
import { Badge } from '../components/Badge.tsx';
import { Card } from '../components/Card.tsx';
import { PeriodHover } from '../components/charts/PeriodHover.tsx';
import { MoneyCell } from '../components/table/MoneyCell.tsx';
import { DataTable } from '../components/table/DataTable.tsx';
import { DataTableExpandButton } from '../components/table/DataTableExpandButton.tsx';
import { DataTablePagination } from '../components/table/DataTablePagination.tsx';
import { DiscountChipDetail } from '../components/table/DiscountChipDetail.tsx';
import { GroupDimCell } from '../components/table/GroupDimCell.tsx';
import { multiSelectFilterFn } from '../components/table/multiSelectFilterFn.ts';
import { rangeFilterFn } from '../components/table/rangeFilterFn.ts';
import { TableStyleContext } from '../components/table/tableTexts.ts';
import { TruncatedId } from '../components/table/TruncatedId.tsx';
import { tableColumns, type TableModelOptions, useTableModel } from '../components/table/useTableModel.ts';
import { seededRandom } from './sampleBills.ts';
import { LONG_NAME } from './sampleData.ts';
import { Specimen } from './Specimen.tsx';

/**
 * Amounts are plain numbers, shown as USD. Invoice and payment can be negative, while price and
 * coupon are not. Each amount ending in Before is the previous value against which its partner is
 * compared.
 */
interface Group {
  name: string;
  resources: number;
  provider: string;
  price: number;
  invoice: number;
  invoiceBefore: number;
  coupon: number;
  payment: number;
  paymentBefore: number;
}

/**
 * The short table takes its names by index, so this list needs at least as many entries as that
 * table has rows.
 */
const NAMES = [
  'Elastic Compute',
  'Relational Database',
  'Object Storage',
  'Kubernetes Service',
  'Content Delivery',
  'Load Balancer',
  'Log Service',
  'Redis',
  'NAT Gateway',
  'Message Queue',
  'Domain Names',
  'Key Management',
];
const PROVIDERS = ['AWS', 'Azure', 'AlibabaCloud', 'TencentCloud', 'GCP', 'HuaweiCloud', 'Oracle', 'Cloudflare'];

/**
 * Generates rows whose amounts shrink with the index. One random generator serves all rows in
 * turn, so adding, removing or reordering a call to it shifts the numbers of everything drawn
 * later.
 */
function groups(count: number, scale: number, nameOf: (index: number) => string): Group[] {
  const random = seededRandom(count);
  return Array.from({ length: count }, (_, index) => {
    // With a random number from 0 to 1, the amount is 60 to 100 % of scale / (index + 1), rounded
    // to cents. A scale of 1,248,630 gives 749,178 to 1,248,630 for index 0 and half of that for
    // index 1.
    const payment = Math.round((scale / (index + 1)) * (60 + 40 * random())) / 100;
    // Makes indexes 7, 36, 65 and so on negative, as a refund would be. Among the twelve short
    // rows this is 'Redis'.
    const signed = index % 29 === 7 ? -payment : payment;
    // Indexes 3, 8, 13 and so on keep the same value as before, which shows the case of no change.
    // The others get 0.85 to 1.10 times the current amount, so both rises and falls occur.
    const before = index % 5 === 3 ? signed : signed * (0.85 + 0.25 * random());
    // For a payment of 100 the price is normally 120 and the invoice 102. Where index % 4 is 1,
    // the price is only 100 and lies below the invoice, so there is no discount to show.
    return {
      name: nameOf(index),
      resources: Math.round(1 + 150 * random()),
      provider: PROVIDERS[index % PROVIDERS.length]!,
      price: payment * (index % 4 === 1 ? 1 : 1.2),
      invoice: signed * 1.02,
      invoiceBefore: before * 1.02,
      coupon: index % 6 === 0 ? payment * 0.02 : 0,
      payment: signed,
      paymentBefore: before,
    };
  });
}

/**
 * The count equals the length of NAMES. The exclamation mark only quiets the compiler; a higher
 * count would give rows with an undefined name.
 */
const few = groups(12, 1_248_630, index => NAMES[index]!);
const many = groups(4000, 99_999_999_999_999, index => `${LONG_NAME}-${index + 1}`);
/**
 * One constant array for the loading, failed and empty tables, so their data keeps the same
 * identity on each render.
 */
const none: Group[] = [];

const column = tableColumns<Group>();
/**
 * Kept at module level so that the definitions are not rebuilt on each render. The id 'payment' is
 * also named in the initial sorting below, so renaming that column means changing it there too.
 */
const columns = column.columns([
  column.display({
    id: 'expand',
    header: '',
    size: 40,
    enableHiding: false,
    cell: ({ row }) => <DataTableExpandButton row={row} />,
  }),
  column.accessor('name', {
    header: 'Group',
    cell: ({ row }) => (
      <span className="flex min-w-0 items-center gap-2">
        <span className="truncate">{row.original.name}</span>
        <Badge variant="secondary" className="tnum">
          {row.original.resources}
        </Badge>
      </span>
    ),
  }),
  column.accessor('provider', {
    header: 'Provider',
    size: 140,
    filterFn: multiSelectFilterFn,
    meta: { filterVariant: 'multiSelect' },
  }),
  column.accessor(({ price, invoice }) => discountRate(price, invoice), {
    id: 'discount',
    header: 'Discount',
    size: 110,
    meta: { align: 'right' },
    // The rate comes from the accessor, while the amount is worked out here and held at 0 or
    // above. A price of 120 and an invoice of 102 give 18; a price of 100 and an invoice of 102
    // give 0 instead of -2.
    cell: ({ row, getValue }) => (
      <DiscountChipDetail
        rate={getValue()}
        price={row.original.price}
        invoice={row.original.invoice}
        discountAmount={Math.max(0, row.original.price - row.original.invoice)}
        currency="USD"
      />
    ),
  }),
  column.accessor('invoice', {
    header: 'Invoice',
    size: 160,
    filterFn: rangeFilterFn,
    meta: { align: 'right', filterVariant: 'range', filterUnit: '$' },
    // Takes the whole row because the cell needs the previous invoice too; the column's own value
    // is the current invoice alone.
    cell: ({ row }) => <MoneyCell value={row.original.invoice} previous={row.original.invoiceBefore} currency="USD" />,
  }),
  column.accessor('coupon', {
    header: 'Coupon',
    size: 110,
    meta: { align: 'right' },
    // Amounts up to half a cent would read as zero in a two-decimal currency, so they show a dash.
    // In the generated data just the rows whose index is a multiple of 6 have a coupon, 2 % of the
    // payment.
    cell: ({ getValue }) => (getValue() > 0.005 ? <MoneyCell value={getValue()} currency="USD" /> : '—'),
  }),
  column.accessor('payment', {
    header: 'Payment',
    size: 170,
    meta: { align: 'right' },
    cell: ({ row }) => (
      <MoneyCell pill value={row.original.payment} previous={row.original.paymentBefore} currency="USD" />
    ),
  }),
]);

const wait = (milliseconds: number) => new Promise(resolve => void setTimeout(resolve, milliseconds));

/**
 * Derived from DataTable's own props so that the two cannot drift apart. The table is left out
 * because GroupTable creates it.
 */
type TableProps = Omit<Parameters<typeof DataTable<Group>>[0], 'table'>;

/**
 * Splits its props in two: data and options shape the model, and the rest goes to DataTable
 * unchanged.
 */
function GroupTable({
  data,
  options,
  ...props
}: TableProps & { data: Group[]; options?: Partial<TableModelOptions<Group>> }) {
  // The options are spread last and shallowly, so a caller's initialState replaces the whole
  // default. One that gives only sorting would lose the page size of 20.
  const table = useTableModel<Group>({
    data,
    columns,
    // The groups have no child rows; what opens is the detail panel, so each row is declared
    // expandable outright.
    getRowCanExpand: () => true,
    initialState: { sorting: [{ id: 'payment', desc: true }], pagination: { pageIndex: 0, pageSize: 20 } },
    ...options,
  });
  // The props are spread after the defaults, so a caller can replace any of them; footer={null}
  // removes the pagination. Moving the spread further up would let the defaults win.
  return (
    <Card className="gap-0 py-0">
      <DataTable
        table={table}
        toolbar
        enableFilters
        enableSorting
        renderDetailPanel={({ row }) => <p className="py-4 pr-4 pl-13">{row.original.name}</p>}
        footer={<DataTablePagination table={table} />}
        {...props}
      />
    </Card>
  );
}

function LongTable() {
  // Manual pagination means the model does not cut the rows into pages, so all 4,000 reach the
  // table. The empty initialState drops the default sorting and page size. The memo keeps the same
  // options object across renders.
  const options = useMemo(() => ({ manualPagination: true, initialState: {} }), []);
  // The fixed height makes this element the scroll container for the long table.
  return (
    <div className="h-96 overflow-y-auto">
      <GroupTable data={many} options={options} footer={null} searchPlaceholder="Search 4,000 groups…" />
    </div>
  );
}

export function TablesSection() {
  const [works, setWorks] = useState(false);
  // The first table gives its own initialState to have a row open from the start, and so has to
  // repeat the sorting and pagination that it replaces.
  return (
    <div className="flex flex-col gap-6">
      <Specimen className="block" name="Bill groups">
        <GroupTable
          data={few}
          fixedLayout
          searchPlaceholder="Search groups…"
          options={{
            initialState: {
              sorting: [{ id: 'payment', desc: true }],
              expanded: { '1': true },
              pagination: { pageIndex: 0, pageSize: 20 },
            },
          }}
          onRefresh={async () => {
            await wait(900);
            // Flips the outcome for the next refresh. The local constant does not change with it,
            // so the return below still gives the old value: the first refresh returns false, the
            // second true, and so on in turn.
            setWorks(!works);
            return works;
          }}
        />
      </Specimen>
      <Specimen className="block" name="4,000 rows, long names, twelve digits, free column widths">
        <LongTable />
      </Specimen>
      <Specimen className="block" name="The same, page by page, fixed">
        <GroupTable data={many} fixedLayout onRowClick={() => {}} />
      </Specimen>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,30rem),1fr))] gap-4">
        <Specimen className="block" name="Loading">
          <GroupTable data={none} loading footer={null} />
        </Specimen>
        <Specimen className="block" name="Failed">
          <GroupTable
            data={none}
            error={new Error('The engine answered 502')}
            onRetry={() => wait(900)}
            footer={null}
          />
        </Specimen>
        <Specimen className="block" name="Empty">
          <GroupTable data={none} emptyMessage="No costs in this month" />
        </Specimen>
        <Specimen className="block" name="Refreshing">
          <GroupTable data={few.slice(0, 3)} refreshing onRefresh={() => wait(900)} footer={null} />
        </Specimen>
        <Specimen className="block" name="Refresh failed">
          <GroupTable
            data={few.slice(0, 3)}
            error="The engine answered 502"
            onRefresh={() => wait(900)}
            footer={null}
          />
        </Specimen>
        <Specimen className="block" name="Inventory style, dense">
          <TableStyleContext value="inventory">
            <GroupTable data={few.slice(0, 3)} dense footer={null} />
          </TableStyleContext>
        </Specimen>
      </div>
      <Specimen className="block" name="Cells">
        <Cells />
      </Specimen>
    </div>
  );
}

function Cells() {
  // Thirty consecutive months: index 0 gives '2024-01', 11 gives '2024-12', 12 gives '2025-01' and
  // 29 gives '2026-06'. The padding keeps the month at two digits.
  const months = Array.from(
    { length: 30 },
    (_, index) => `${2024 + Math.floor(index / 12)}-${String((index % 12) + 1).padStart(2, '0')}`,
  );
  // Builds the key object that GroupDimCell takes. Without a description desc is an empty string,
  // so the field is present either way.
  const key = (text: string, desc = '') => ({ key: text, desc });
  // The hover gets 31 periods but 30 entries, as '2026-07' has no value, so a period without data
  // is included. The values rise by 37 a month, from 1,200 to 2,273. One GroupDimCell is left
  // without a dimension on purpose.
  return (
    <Card className="@container grid grid-cols-4 items-start gap-4 px-4">
      <TruncatedId value="arn:aws:elasticloadbalancing:eu-central-1:518420937716:loadbalancer/app/checkout/50dc6c495c0c9188" />
      <GroupDimCell
        accountType="Azure"
        dim={{ groupBy: 'service', groupKey: key('Microsoft.Compute/virtualMachines') }}
      />
      <GroupDimCell accountType="AWS" dim={{ groupBy: 'tag::team', groupKey: key(LONG_NAME) }} />
      <GroupDimCell accountType="AWS" dim={{ groupBy: 'region', groupKey: key('Frankfurt', 'eu-central-1') }} />
      <GroupDimCell
        accountType="AWS"
        dim={{ groupBy: 'owner', groupKey: key('Shop EU', 'mount-7f3a9c1e-55d0-4b7e-9c1b-0a6f2f3d8e11') }}
      />
      <GroupDimCell accountType="AWS" />
      <span>
        <PeriodHover
          entries={months.map((month, index) => ({ month, value: formatCurrency(1200 + 37 * index, 'USD') }))}
          periods={[...months, '2026-07']}
        >
          {formatCurrency(52_335, 'USD')}
        </PeriodHover>
      </span>
    </Card>
  );
}
