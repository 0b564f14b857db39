/** So many marks take the parser some tenths of a second; twice as many take four times as long. */
const MOST_MARKS = 4000;
const DEEPEST_INDENT = 400;

/** Marks that may begin or end an emphasis: none stands within a word. */
const MARKS = /(?<!\w)[*_~]+|[*_~]+(?!\w)/g;

/** A row of a table or an item of a list, which is read by itself as a paragraph is. */
const BEGINS_ANEW = /^(?:\||(?:[-*+]|\d{1,9}[.)])\s)/;

/** Whether laying out a text would hold up the page for seconds. Nobody's answer needs to be like that. */
export function isIntricate(source: string): boolean {
  let marks = 0;
  for (const line of source.split('\n')) {
    const text = line.trimStart();
    if (line.length - text.length > DEEPEST_INDENT) return true;
    if (!text || BEGINS_ANEW.test(text)) marks = 0;
    marks += text.match(MARKS)?.length ?? 0;
    if (marks > MOST_MARKS) return true;
  }
  return false;
}
