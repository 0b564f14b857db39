import type { ReactNode } from 'react';

export interface FilterOption {
  value: string;
  label: string;
  /** A small image in front of the label. */
  icon?: ReactNode;
}

/** What a column says about itself beyond the engine's own settings: the `meta` of its definition. */
export interface ColumnMeta {
  /** The column's name in the menus; by default its header. */
  label?: string | undefined;
  /** Only a column that has one takes part in the filter menu. */
  filterVariant?: 'select' | 'multiSelect' | 'range' | undefined;
  /** The choices of a select or multiSelect filter; by default the column's distinct values. */
  filterOptions?: readonly FilterOption[] | undefined;
  /** The bounds of a range filter; by default the column's least and greatest value. */
  filterRange?: readonly [number, number] | undefined;
  /** Stands after the numbers of a range filter. */
  filterUnit?: string | undefined;
  align?: 'left' | 'right' | 'center' | undefined;
  headerClassName?: string | undefined;
  cellClassName?: string | undefined;
}
