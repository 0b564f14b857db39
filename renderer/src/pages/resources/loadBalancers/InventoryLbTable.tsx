/*
 * Configures the shared product table for load balancers. Besides the shared columns it shows the
 * type, address, peaks and back-ends, and leaves their wording to lbFigures and LbTypeBadge, which
 * the detail panel uses as well. Both places thus show a type or a back-end count the same way.
 */
import type { InventoryLoadBalancer } from '#common/inventoryRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { filterMeta } from '../table/filterOptions.ts';
import { LbDetailPanel } from './LbDetailPanel.tsx';
import { backendsOf, metricVal, networkKey } from './lbFigures.ts';
import { FLAG_META } from './lbFlags.ts';
import { LB_TYPE_KEYS, LbTypeBadge, lbTypeText } from './LbTypeBadge.tsx';

/**
 * Only an explicit true counts as on; a row whose active is undefined is off.
 */
const isOn = ({ active }: InventoryLoadBalancer) => active === true;
const titleOf = ({ name, nativeId }: InventoryLoadBalancer) => name || nativeId;

export const InventoryLbTable = productTable('lb', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'lb',
    headerKey: 'lb.col.lb',
    title: titleOf,
    // Left out when there is no name, because nativeId is then the title.
    sub: row => (row.name ? row.nativeId : undefined),
    size: 160,
  },
  hidden: ['tags', 'nativeType', 'group', 'address', 'chargeType'],
  Detail: LbDetailPanel,
  // The badge is passed only for a row that has a type, which avoids the placeholder LbTypeBadge
  // draws without one.
  compact: row => ({
    facts: [row.address || '—'],
    isOn: isOn(row),
    badge: row.lbType && <LbTypeBadge code={row.lbType} />,
  }),
  columns: ({ t, shared }) => {
    const column = tableColumns<InventoryLoadBalancer>();
    // Returns a reader for one metric, to be used as the text of a column. An unavailable metric
    // or one without a maximum gives undefined, so the dash of metricVal never gets into the
    // column as if it were a value. For qps with one decimal, a maximum of 12.34 reads "12.3".
    const peak = (metric: string, decimals: number) => (row: InventoryLoadBalancer) => {
      const figure = row.metrics?.[metric];
      return figure?.available && figure.max !== undefined ? metricVal(figure, { decimals }) : undefined;
    };
    return [
      shared.account,
      column.accessor(row => row.lbType, {
        id: 'lbType',
        size: 70,
        header: t('lb.col.lbType'),
        enableSorting: false,
        meta: filterMeta(LB_TYPE_KEYS.map(value => ({ value, label: lbTypeText(value, t) }))),
        // An unknown type still gets a badge that shows its code, though the filter above offers
        // just the known types.
        cell: ({ row }) => <LbTypeBadge code={row.original.lbType} />,
      }),
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryLoadBalancer>({
        id: 'group',
        header: t('lb.col.group'),
        // Falls back on the id also when the group name is an empty string.
        text: row => row.groupName || row.groupId,
      }),
      column.accessor(row => row.address, {
        id: 'address',
        size: 150,
        header: t('lb.col.address'),
        enableSorting: false,
        // The second line appears only with an address type, as networkKey would name a missing
        // one an intranet address.
        cell: ({ row: { original: row } }) => (
          <span className="block max-w-[150px]" title={row.address}>
            <TwoLines first={row.address} second={row.addressType && t(networkKey(row.addressType))} />
          </span>
        ),
      }),
      factColumn<InventoryLoadBalancer>({ id: 'spec', size: 140, header: t('lb.col.spec'), text: row => row.spec }),
      shared.chargeType,
      shared.status,
      factColumn<InventoryLoadBalancer>({
        id: 'activeConn',
        header: t('lb.col.activeConn'),
        text: peak('activeConn', 0),
        align: 'right',
        sortable: true,
      }),
      factColumn<InventoryLoadBalancer>({
        id: 'qps',
        header: t('lb.col.qps'),
        text: peak('qps', 1),
        align: 'right',
        sortable: true,
      }),
      column.accessor(row => row.backendTotal, {
        id: 'backend',
        size: 90,
        header: t('lb.col.backend'),
        enableSorting: false,
        meta: { align: 'right' },
        // Only isDown turns the text red: 4 back-ends with 1 available stay plain, 4 with 0 stand
        // out. So does a load balancer with no back-ends, while an unknown total shows a plain
        // dash.
        cell: ({ row }) => {
          const { text, isDown } = backendsOf(row.original);
          return <span className={cn(isDown && 'font-medium text-destructive')}>{text}</span>;
        },
      }),
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  },
});
