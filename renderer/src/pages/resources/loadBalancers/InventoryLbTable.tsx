import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryLoadBalancer } from '#common/inventoryRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { filterMeta } from '../table/filterOptions.ts';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { LbDetailPanel } from './LbDetailPanel.tsx';
import { backendsOf, metricVal, networkKey } from './lbFigures.ts';
import { FLAG_META } from './lbFlags.ts';
import { LB_TYPE_KEYS, LbTypeBadge, useLbTypeText } from './LbTypeBadge.tsx';

const DEFAULT_HIDDEN = ['tags', 'nativeType', 'group', 'address', 'chargeType'];

const isOn = ({ active }: InventoryLoadBalancer) => active === true;
const titleOf = ({ name, nativeId }: InventoryLoadBalancer) => name || nativeId;

export function InventoryLbTable({ externalFilter }: ProductTableProps) {
  const list = useProductList('lb', externalFilter);
  const columns = useLbColumns(list.rows);
  return (
    <ResourceTableShell<'lb'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      minWidth={900}
      renderDetailPanel={row => <LbDetailPanel row={row} />}
      renderCompactRow={row =>
        compactRow(row, {
          title: titleOf(row),
          facts: [row.address || '—'],
          isOn: isOn(row),
          badges: (
            <span className="flex items-center gap-1.5">
              {row.lbType && <LbTypeBadge code={row.lbType} />}
              <FlagsCell flags={row.flags} meta={FLAG_META} />
            </span>
          ),
        })
      }
    />
  );
}

function useLbColumns(rows: readonly InventoryLoadBalancer[]) {
  const { t } = useTranslation('resource');
  const typeText = useLbTypeText();
  const shared = useSharedColumns('lb', { rows, flags: FLAG_META, isOn });
  return useMemo(() => {
    const column = tableColumns<InventoryLoadBalancer>();
    const peak = (metric: string, decimals: number) => (row: InventoryLoadBalancer) => {
      const figure = row.metrics?.[metric];
      return figure?.available && figure.max !== undefined ? metricVal(figure, { decimals }) : undefined;
    };
    return [
      nameColumn<InventoryLoadBalancer>({
        id: 'lb',
        header: t('lb.col.lb'),
        title: titleOf,
        sub: row => (row.name ? row.nativeId : undefined),
        size: 160,
      }),
      shared.account,
      column.accessor(row => row.lbType, {
        id: 'lbType',
        size: 70,
        header: t('lb.col.lbType'),
        enableSorting: false,
        meta: filterMeta(LB_TYPE_KEYS.map(value => ({ value, label: typeText(value) }))),
        cell: ({ row }) => <LbTypeBadge code={row.original.lbType} />,
      }),
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryLoadBalancer>({
        id: 'group',
        header: t('lb.col.group'),
        text: row => row.groupName || row.groupId,
      }),
      column.accessor(row => row.address, {
        id: 'address',
        size: 150,
        header: t('lb.col.address'),
        enableSorting: false,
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
        cell: ({ row }) => {
          const { text, isDown } = backendsOf(row.original);
          return <span className={cn(isDown && 'font-medium text-destructive')}>{text}</span>;
        },
      }),
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  }, [t, typeText, shared]);
}
