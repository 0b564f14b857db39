interface Node {
  type: string;
  position?: { start: { offset?: number } };
  data?: { hProperties?: object };
  children?: Node[];
}

/**
 * Markdown counts on from the first number of a list, whatever stands before the others: "3. Dezember" and "14. Dezember" would be
 * the 3rd and the 4th. One that is repeated means that.
 */
export const listNumbers = () => (tree: Node, file: { toString: () => string }) => {
  const source = String(file);
  const numberOf = ({ position }: Node) => /^\d+/.exec(source.slice(position?.start.offset).slice(0, 10))?.[0];
  const keep = ({ type, children = [] }: Node) => {
    const numbers = type === 'list' ? children.map(numberOf) : [];
    children.forEach((child, index) => {
      const value = numbers[index];
      if (value && value !== numbers[0]) child.data = { hProperties: { value: Number(value) } };
      keep(child);
    });
  };
  keep(tree);
};
