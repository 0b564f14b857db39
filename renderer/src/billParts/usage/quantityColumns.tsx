import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { List, UnitValue } from '#common/billRecords.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { unitLine } from './unitLine.ts';
import { UnitStack } from '#page/components/table/UnitStack.tsx';

interface Quantities {
  priceByUnit?: List<UnitValue>;
  usageByUnit?: List<UnitValue>;
  runningPeriodByUnit?: List<UnitValue>;
}

interface QuantityColumnsOptions<Row> {
  /** Looks up the namespace "bills". */
  t: TFunction<'bills'>;
  quantitiesOf: (row: Row) => Quantities | undefined;
  /** Shows how the usage has changed since the period before. */
  withDelta: boolean;
  /** Puts something around a cell, which may say the same of single periods. */
  wrap?: (row: Row, cell: ReactNode, textOf: (period: Quantities) => string) => ReactNode;
}

/** What one unit of a charge item costs, and how much of it was used. */
export function quantityColumns<Row extends object>({
  t,
  quantitiesOf,
  withDelta,
  wrap = (_, cell) => cell,
}: QuantityColumnsOptions<Row>): TableColumnDef<Row>[] {
  const column = tableColumns<Row>();
  return [
    column.display({
      id: 'price',
      header: t('bills:detail.price'),
      cell: ({ row: { original } }) =>
        wrap(original, <UnitPrices of={quantitiesOf(original)} />, ({ priceByUnit }) => unitLine(priceByUnit)),
      meta: { align: 'right' },
    }),
    column.display({
      id: 'usage',
      header: t('bills:usage.usage'),
      cell: ({ row: { original } }) =>
        wrap(original, <UsedUnits of={quantitiesOf(original)} withDelta={withDelta} />, ({ usageByUnit }) =>
          unitLine(usageByUnit),
        ),
      meta: { align: 'right' },
    }),
  ];
}

function UnitPrices({ of }: { of: Quantities | undefined }) {
  const units = (of?.priceByUnit ?? []).filter(({ curr }) => curr !== 0);
  return units.length ? <UnitStack units={units} decimals={6} /> : <NoValue />;
}

/** What has no quantity shows how long it ran. */
function UsedUnits({ of, withDelta }: { of: Quantities | undefined; withDelta: boolean }) {
  const units = of?.usageByUnit?.length ? of.usageByUnit : of?.runningPeriodByUnit;
  return units?.length ? <UnitStack units={units} withDelta={withDelta} /> : <NoValue />;
}
