import type { RowData } from '@tanstack/react-table';
import type { TableModel } from './useTableModel.ts';

/** Whether a toolbar would look the same: turning a page or opening a row changes the model, but nothing above it. */
export function sameToolbar<Props extends { table: TableModel<Data> }, Data extends RowData>(
  before: Props,
  after: Props,
): boolean {
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof Props>;
  keys.delete('table');
  return [...keys].every(key => Object.is(before[key], after[key])) && sameModel(before.table, after.table);
}

function sameModel<Data extends RowData>(before: TableModel<Data>, after: TableModel<Data>): boolean {
  const { pagination: _page, expanded: _expanded, ...state } = before.state;
  return (
    before.options.columns === after.options.columns &&
    before.options.data === after.options.data &&
    Object.entries(state).every(([slice, value]) => Object.is(value, after.state[slice as keyof typeof state]))
  );
}
