import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryElasticIp } from '#common/inventoryRecords.ts';
import { fmtBits } from '#common/resourceUnits.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { isAvailable } from '../cells/isAvailable.ts';
import { PctCell } from '../cells/PctCell.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { peakFact } from '../table/peakFact.ts';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { EipDetailPanel } from './EipDetailPanel.tsx';
import { FLAG_META } from './eipFlags.ts';

const DEFAULT_HIDDEN = ['tags', 'nativeType', 'group', 'attachedTo'];

/** Attached, or there to be. */
const isOn = ({ status, attachedTo }: InventoryElasticIp) => Boolean(attachedTo) || isAvailable(status);
const titleOf = ({ publicIp, name, nativeId }: InventoryElasticIp) => publicIp || name || nativeId;
const bandwidthOf = ({ bandwidthMbps }: InventoryElasticIp) => (bandwidthMbps ? `${bandwidthMbps} Mbps` : undefined);

export function InventoryEipTable({ externalFilter }: ProductTableProps) {
  const list = useProductList('eip', externalFilter);
  const columns = useEipColumns(list.rows);
  return (
    <ResourceTableShell<'eip'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      minWidth={900}
      renderDetailPanel={row => <EipDetailPanel row={row} />}
      renderCompactRow={row =>
        compactRow(row, {
          title: titleOf(row),
          facts: [bandwidthOf(row) ?? '—'],
          isOn: isOn(row),
          badges: <FlagsCell flags={row.flags} meta={FLAG_META} />,
        })
      }
    />
  );
}

function useEipColumns(rows: readonly InventoryElasticIp[]) {
  const { t } = useTranslation('resource');
  const shared = useSharedColumns('eip', { rows, flags: FLAG_META, isOn });
  return useMemo(() => {
    const column = tableColumns<InventoryElasticIp>();
    return [
      nameColumn<InventoryElasticIp>({
        id: 'eip',
        header: t('eip.col.eip'),
        title: titleOf,
        sub: row => (row.publicIp ? row.name : undefined),
        size: 150,
        maxWidth: 170,
      }),
      shared.account,
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryElasticIp>({
        id: 'group',
        header: t('eip.col.group'),
        text: row => row.groupName || row.groupId,
        maxWidth: 130,
      }),
      column.accessor(row => row.attachedTo, {
        id: 'attachedTo',
        size: 120,
        header: t('eip.col.attachedTo'),
        enableSorting: false,
        cell: ({ row: { original: row } }) =>
          row.attachedTo ? (
            <span className="block max-w-[150px] truncate" title={row.attachedTo}>
              {row.attachedTo}
            </span>
          ) : (
            <span className="text-orange">{t('eip.flag.idleEip')}</span>
          ),
      }),
      shared.chargeType,
      factColumn<InventoryElasticIp>({
        id: 'bandwidth',
        header: t('eip.col.bandwidth'),
        text: bandwidthOf,
        align: 'right',
        sortable: true,
      }),
      column.display({
        id: 'eipBwUtil',
        size: 110,
        header: t('eip.col.bwUtil'),
        cell: ({ row }) => <PctCell util={row.original.metrics?.['outRatePct']} />,
      }),
      factColumn<InventoryElasticIp>({
        id: 'eipOutPeak',
        header: t('eip.col.outPeak'),
        text: ({ metrics }) => peakFact(metrics?.['outBits'], fmtBits),
        align: 'right',
        sortable: true,
      }),
      shared.status,
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  }, [t, shared]);
}
