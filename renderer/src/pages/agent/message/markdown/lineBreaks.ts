interface Node {
  type: string;
  value?: string;
  children?: Node[];
}

/** HTML stays text, but for the one tag that models write in tables, where markdown has no line break. */
export const lineBreaks = () => breakLines;

function breakLines(node: Node): void {
  if (node.type === 'html' && /^<br\s*\/?>$/i.test(node.value ?? '')) node.type = 'break';
  node.children?.forEach(breakLines);
}
