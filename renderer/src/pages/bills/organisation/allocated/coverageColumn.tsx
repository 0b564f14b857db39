import type { TFunction } from 'i18next';
import type { CoveragePart, List } from '#common/billRecords.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { CoverageCell } from './CoverageCell.tsx';

interface Covered {
  coverage?: number;
  coverageParts?: List<CoveragePart>;
}

/** How much of a row's cost is allocated. `t` looks up the namespace "bills". */
export const coverageColumn = <Row extends Covered>(t: TFunction<'bills'>, currency: string): TableColumnDef<Row> =>
  tableColumns<Row>().display({
    id: 'coverage',
    header: t('bills:allocation.ratio'),
    cell: ({ row: { original } }) => (
      <CoverageCell coverage={original.coverage} parts={original.coverageParts} currency={currency} />
    ),
  });
