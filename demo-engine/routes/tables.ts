// Lists that the client shows page by page, in the order that its user likes.

type Cell = string | number;

/** Numbers by their size, everything else as text. */
export const compareCells = (one: Cell, other: Cell): number =>
  typeof one === 'number' && typeof other === 'number' ? one - other : String(one).localeCompare(String(other));

/** One page of a list; pages count from 1. */
export function pageOf<Row>(rows: readonly Row[], { page, pageSize }: { page: number; pageSize: number }): Row[] {
  const first = (page - 1) * pageSize;
  return rows.slice(first, first + pageSize);
}
