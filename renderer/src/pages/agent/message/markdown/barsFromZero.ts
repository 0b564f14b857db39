/**
 * A bar chart without a range for its values would begin at the smallest one, whose bar is then none at all, and make
 * a few percent look like many times as much.
 */
export function barsFromZero(diagram: string): string {
  const isOpen = /^\s*xychart/m.test(diagram) && /^\s*bar\b/m.test(diagram) && !/^\s*y-axis\b.*-->/m.test(diagram);
  if (!isOpen) return diagram;
  const lists = diagram.matchAll(/^\s*(?:bar|line)\b.*\[([^\]]*)\]/gm);
  const values = [...lists].flatMap(([, list = '']) => list.split(',').map(Number)).filter(Number.isFinite);
  if (!values.some(Boolean)) return diagram;
  const range = `${Math.min(0, ...values)} --> ${Math.max(0, ...values)}`;
  const axis = /^\s*y-axis\b.*$/m;
  return axis.test(diagram)
    ? diagram.replace(axis, title => `${title.trimEnd()} ${range}`)
    : `${diagram.trimEnd()}\ny-axis ${range}`;
}
