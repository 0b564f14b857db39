/** Definitions hold for the whole text, and some HTML goes on over blank lines: such a text stays in one piece. */
const REACHES_FAR = /^[ \t>]*\[[^\]\n]+\]:|^ {0,3}<(?:[!?]|(?:pre|script|style|textarea)\b)/im;
const LIST_ITEM = /^ {0,3}(?:[-*+]|\d{1,9}[.)])(?:\s|$)/;
/** Of a code block or a formula, behind the marks of the list items that it opens. */
const FENCE = /^(\s*(?:(?:[-*+]|\d{1,9}[.)])\s+)*)(?:(`{3,})[^`]*|(~{3,}).*|(\${2,})[^$]*)$/;

interface Fence {
  /** What it must begin with to close. */
  mark: string;
  /** Inside a list item, which ends with the first line that isn't indented. */
  inList: boolean;
}

function openFence(line: string, inList: boolean): Fence | null {
  const [, before = '', ...marks] = FENCE.exec(line) ?? [];
  const mark = marks.find(Boolean);
  // Indented by four, it is plain code, unless a list has indented it.
  if (!mark || (!inList && /^\s{4}/.test(before))) return null;
  return { mark, inList: inList && before !== '' };
}

function closes(line: string, { mark }: Fence): boolean {
  const text = line.trim();
  return text.startsWith(mark) && text === mark[0]!.repeat(text.length);
}

/**
 * Cuts a markdown text where each piece means the same by itself as in the whole, so that an answer that grows renders
 * its last piece alone. When in doubt it doesn't cut.
 */
export function splitBlocks(source: string): string[] {
  if (REACHES_FAR.test(source)) return [source];
  const blocks: string[] = [];
  let start = 0;
  let inList = false;
  let afterBlank = false;
  let fence: Fence | null = null;
  let at = 0;
  for (const line of source.split('\n')) {
    const here = at;
    at += line.length + 1;
    const isBlank = !line.trim();
    if (fence?.inList && !isBlank && !/^\s/.test(line)) fence = null;
    if (fence) {
      if (closes(line, fence)) fence = null;
      continue;
    }
    if (isBlank) {
      afterBlank = true;
      continue;
    }
    const isItem = LIST_ITEM.test(line);
    if (afterBlank && here > start && !/^\s/.test(line) && !(inList && isItem)) {
      blocks.push(source.slice(start, here));
      start = here;
      inList = false;
    }
    inList ||= isItem;
    afterBlank = false;
    fence = openFence(line, inList);
  }
  return [...blocks, source.slice(start)];
}
