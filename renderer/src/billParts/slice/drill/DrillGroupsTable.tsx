/*
 * Shows groups as a table of name, invoice and payment, for use where there are no detail rows to
 * list. The groups' own totals fill the amounts, and sorting is held in state here and passed to
 * the table model.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillGroup } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { displayKey } from '#page/components/displayKey.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';

interface DrillGroupsTableProps {
  groups: readonly BillGroup[];
  dimId: string;
  currency: string;
  accountType: string;
}

const column = tableColumns<BillGroup>();

/** The values of a column whose rows the engine kept to itself. */
export function DrillGroupsTable({ groups, dimId, currency, accountType }: DrillGroupsTableProps) {
  const { t } = useTranslation('bills');
  // The id has to match that of a column below; the largest payment comes first.
  const [sorting, setSorting] = useState([{ id: 'payment', desc: true }]);
  const data = useMemo(() => [...groups], [groups]);
  const columns = useMemo<TableColumnDef<BillGroup>[]>(() => {
    // The accessor gives the plain number, so sorting goes by amount and not by formatted text. A
    // missing amount counts as 0.
    const money = (metric: 'invoice' | 'payment') =>
      column.accessor(group => group[metric]?.curr?.total ?? 0, {
        id: metric,
        header: t(`groupTable.${metric}`),
        cell: ({ getValue }) => formatCurrency(getValue(), currency),
        meta: { align: 'right' },
      });
    // An empty display name also falls through, first to the description and then to the dash.
    const nameOf = ({ groupKey }: BillGroup) =>
      displayKey(dimId, groupKey?.key ?? '', accountType) || groupKey?.desc || '—';
    return [
      column.accessor(nameOf, { id: 'group', header: t('groupTable.group') }),
      money('invoice'),
      money('payment'),
    ];
  }, [t, dimId, currency, accountType]);
  const table = useTableModel({ data, columns, state: { sorting }, onSortingChange: setSorting });
  return <DataTable table={table} emptyMessage={t('drill.empty')} />;
}
