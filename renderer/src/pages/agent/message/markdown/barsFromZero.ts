const AXIS = /^\s*y-axis\b.*$/m;
const RANGE = /(-?[\d.]+)\s*-->\s*(-?[\d.]+)\s*$/;

/**
 * A bar chart without a range for its values would begin at the smallest one, whose bar is then none at all, and make
 * a few percent look like many times as much. In a range that is too small, what lies beyond would seem to be its end.
 */
export function barsFromZero(diagram: string): string {
  if (!/^\s*xychart/m.test(diagram)) return diagram;
  const [axis] = AXIS.exec(diagram) ?? [];
  const [given = '', from, to] = RANGE.exec(axis ?? '') ?? [];
  if (!given && !/^\s*bar\b/m.test(diagram)) return diagram;
  const lists = diagram.matchAll(/^\s*(?:bar|line)\b.*\[([^\]]*)\]/gm);
  const values = [...lists].flatMap(([, list = '']) => list.split(',').map(Number)).filter(Number.isFinite);
  if (!values.some(Boolean)) return diagram;
  const ends = [...(given ? [Number(from), Number(to)] : [0]), ...values];
  const range = `${Math.min(...ends)} --> ${Math.max(...ends)}`;
  return axis === undefined
    ? `${diagram.trimEnd()}\ny-axis ${range}`
    : diagram.replace(AXIS, () => `${axis.slice(0, axis.length - given.length).trimEnd()} ${range}`);
}
