const CUT_AMOUNTS = [
  // Where blanks stand between the amounts of a list, a comma without one belongs to an amount.
  /^\s*(?:bar|line)\b.*\[(?=.*,\s)(?=.*\d,\d)/m,
  /^\s*sankey[^]*,\s*"[^",\n]*\d,\d[^"\n]*"\s*$/m,
  /^\s*treemap[^]*:\s*\d+,\d/,
];

/** The library ends an amount at its comma: of "8,083.21" it would draw 8. Other charts with such amounts it doesn't draw. */
export const hasCutAmounts = (diagram: string): boolean => CUT_AMOUNTS.some(pattern => pattern.test(diagram));
