/** Of each table that draws only the rows near the screen: has it draw all of them, or only those again. */
const drawing = new Map<HTMLTableElement, (all: boolean) => void>();

/** Returns the way to forget the table. */
export function registerLongTable(table: HTMLTableElement, draw: (all: boolean) => void): () => void {
  drawing.set(table, draw);
  return () => void drawing.delete(table);
}

/**
 * Draws the rows of long tables into which a selection reaches where nothing is drawn. Returns the way back, or undefined
 * where it reaches none.
 */
export function drawSelectedRows(range: Range): (() => void) | undefined {
  const reached = [...drawing].filter(([table]) =>
    [...table.querySelectorAll('[data-undrawn]')].some(gap => range.intersectsNode(gap)),
  );
  if (reached.length === 0) return undefined;
  for (const [, draw] of reached) draw(true);
  return () => {
    for (const [, draw] of reached) draw(false);
  };
}
