import type { TFunction } from 'i18next';
import { type ComponentType, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryProduct, InventoryRows } from '#common/inventoryRecords.ts';
import type { TableColumnDef } from '#page/components/table/useTableModel.ts';
import type { FlagMeta } from '../cells/flags.ts';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { type CompactRowParts, compactRow } from './compactRow.tsx';
import { useDistributionOptions } from './filterOptions.ts';
import { nameColumn } from './nameColumn.tsx';
import { ResourceTableShell } from './ResourceTableShell.tsx';
import { useProductList } from './useProductList.ts';
import { useSharedColumns } from './useSharedColumns.tsx';

type Translate = TFunction<'resource'>;

interface ColumnParts<Product extends InventoryProduct> {
  t: Translate;
  /** Of the page that is shown. */
  rows: readonly InventoryRows[Product][];
  /** The values that the product's resources have of a dimension. */
  optionsOf: ReturnType<typeof useDistributionOptions>;
  shared: ReturnType<typeof useSharedColumns<Product>>;
}

interface ProductTable<Product extends InventoryProduct> {
  flags: FlagMeta;
  isOn: (row: InventoryRows[Product]) => boolean;
  /** The first column: which resource a row is about. */
  name: Omit<Parameters<typeof nameColumn<InventoryRows[Product]>>[0], 'header'> & { headerKey: string };
  /** Those after the name. */
  columns: (parts: ColumnParts<Product>) => TableColumnDef<InventoryRows[Product]>[];
  /** Columns that the user has to switch on. */
  hidden: readonly string[];
  /** Below it, in pixels, the table becomes a list. */
  minWidth?: number;
  rowClassName?: (row: InventoryRows[Product]) => string | undefined;
  Detail: ComponentType<{ row: InventoryRows[Product] }>;
  /** What a row says in the list, beside what all products say. */
  compact: (row: InventoryRows[Product], t: Translate) => CompactRowParts;
}

/** The table of a product's resources. */
export function productTable<Product extends InventoryProduct>(product: Product, spec: ProductTable<Product>) {
  const { flags, isOn, name, columns, hidden, minWidth = 900, rowClassName, Detail, compact } = spec;
  return function ProductTable({ externalFilter }: ProductTableProps) {
    const { t } = useTranslation('resource');
    const list = useProductList(product, externalFilter);
    const { rows } = list;
    const optionsOf = useDistributionOptions(product);
    const shared = useSharedColumns(product, { rows, flags, isOn });
    const all = useMemo(
      () => [nameColumn({ ...name, header: t(name.headerKey) }), ...columns({ t, rows, optionsOf, shared })],
      [t, rows, optionsOf, shared],
    );
    return (
      <ResourceTableShell<Product>
        list={list}
        emptyMessage={t(product === 'server' ? 'server.toolbar.empty' : 'empty.title')}
        columns={all}
        defaultHidden={hidden}
        minWidth={minWidth}
        getRowClassName={rowClassName}
        renderDetailPanel={row => <Detail row={row} />}
        renderCompactRow={row => compactRow(row, name.title(row), flags, compact(row, t))}
      />
    );
  };
}
