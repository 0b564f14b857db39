interface Node {
  type: string;
  value?: string;
  children?: Node[];
}

const textOf = ({ value = '', children = [] }: Node): string => value + children.map(textOf).join('');
const isAmount = (cell: Node) => /^\s*(?:[-+−–]?[\s$€£¥]*\d.*)?$/.test(textOf(cell));

/**
 * A "|" in the name that a table's row begins with makes two cells of it: the amounts behind it would stand below the next
 * heading each, and the last one nowhere.
 */
export const wholeNames = () => join;

function join(node: Node): void {
  const { type, children = [] } = node;
  if (type !== 'table') return children.forEach(join);
  const columns = children[0]?.children?.length ?? 0;
  for (const row of children) {
    const cells = row.children ?? [];
    // A row may also have fewer cells than there are headings.
    const [first, ...others] = cells.slice(0, Math.max(0, cells.length - columns + 1));
    if (!first || others.length === 0 || others.some(isAmount)) continue;
    first.children = [first, ...others].flatMap(({ children: parts = [] }, index) => [
      ...(index > 0 ? [{ type: 'text', value: ' | ' }] : []),
      ...parts,
    ]);
    row.children = [first, ...cells.slice(others.length + 1)];
  }
}
