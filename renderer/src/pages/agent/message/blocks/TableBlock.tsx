/*
 * Filters the columns and rows of a table block down to objects and hands them to BlockTable,
 * framed as a card.
 */
import type { BlockColumn, TableBlockSpec } from '#bridge/agent.ts';
import { rowsOf } from './blockData.ts';
import { BlockTable } from './BlockTable.tsx';

export function TableBlock({ spec }: { spec: TableBlockSpec }) {
  const columns = rowsOf<BlockColumn>(spec.columns);
  // Rows can't be shown without columns.
  if (!columns.length) return null;
  return (
    <BlockTable columns={columns} rows={rowsOf(spec.rows)} className="rounded-card border border-border bg-card" />
  );
}
