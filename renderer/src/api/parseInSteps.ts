/** After so long the page may answer its user. */
export const PAUSE_AFTER_MS = 8;

const QUOTE = 0x22;
const COMMA = 0x2c;
const OPEN_LIST = 0x5b;
const BACKSLASH = 0x5c;
const CLOSE_LIST = 0x5d;
const OPEN_OBJECT = 0x7b;
const CLOSE_OBJECT = 0x7d;

/** A list or an object that is read in several steps. */
interface Part {
  value: unknown[] | Record<string, unknown>;
  /** Where its unread members begin: at its opening bracket, at a comma, or behind a member that was a part itself. */
  from: number;
}

/**
 * Reads a long JSON text, which came in pieces, step by step and with pauses in between, so that the page can go on
 * answering its user. The text is never put together: that alone would keep the page busy.
 *
 * Each character is looked at once, to know which lists and objects are open there. At the first comma after a step the
 * text is cut: `JSON.parse` reads all members that are complete there. All of it stands in one function: divided into a
 * scanner and a reader, it kept the page busy half as long again at a time.
 */
export async function parseInSteps(pieces: readonly string[], stepSize = 1_000_000): Promise<unknown> {
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  if (length <= stepSize) return JSON.parse(pieces.join('')) as unknown;

  /** The opening brackets of what is open at `at`, the outermost first. */
  const brackets: number[] = [];
  /** The last comma in each of them; before the first comma the bracket again. */
  const commas: number[] = [];
  /** Of what is open the outermost, down to where the last cut was made. */
  const parts: Part[] = [];

  /** Reads all that is complete before the comma at `end`. What is open there is a part from now on. */
  const cut = (text: string, end: number) => {
    if (parts.length === 0) {
      const from = brackets[0]!;
      if (text.slice(0, from).trim()) throw new SyntaxError('Something stands before the value');
      parts.push({ value: text[from] === '[' ? [] : {}, from });
    }
    for (let depth = parts.length; depth < brackets.length; depth++) {
      const outer = parts[depth - 1]!;
      const comma = commas[depth - 1]!;
      if (comma < outer.from) throw new SyntaxError('A comma is missing');
      readMembers(text, outer, comma);
      const from = brackets[depth]!;
      const value = text[from] === '[' ? [] : {};
      const before = text.slice(comma + 1, from);
      if (!Array.isArray(outer.value)) addField(outer.value, nameIn(before), value);
      else if (before.trim()) throw new SyntaxError('A comma is missing');
      else outer.value.push(value);
      parts.push({ value, from });
    }
    const innermost = parts.at(-1)!;
    readMembers(text, innermost, end);
    innermost.from = end;
  };

  /** The text from the last cut on. All places are counted in it. */
  let text = '';
  let at = 0;
  let lastCut = 0;
  let lastPause = performance.now();
  for (let taken = 0; taken < pieces.length;) {
    const step = [text.slice(lastCut)];
    // At least as much as is unread: a member that is longer than a step would otherwise be copied with every step.
    for (let missing = Math.max(stepSize, step[0]!.length); missing > 0 && taken < pieces.length; taken++) {
      step.push(pieces[taken]!);
      missing -= pieces[taken]!.length;
    }
    text = step.join('');
    at -= lastCut;
    for (const places of [brackets, commas]) for (const depth of places.keys()) places[depth]! -= lastCut;
    for (const part of parts) part.from -= lastCut;
    lastCut = 0;

    for (; at < text.length; at++) {
      const code = text.charCodeAt(at);
      if (code === QUOTE) {
        const end = endOfString(text, at);
        // The string goes on in the next piece.
        if (end < 0) break;
        at = end;
      } else if (code === OPEN_OBJECT || code === OPEN_LIST) {
        brackets.push(at);
        commas.push(at);
      } else if (code === COMMA) {
        commas[commas.length - 1] = at;
        if (at - lastCut < stepSize) continue;
        cut(text, at);
        lastCut = at;
        if (performance.now() - lastPause < PAUSE_AFTER_MS) continue;
        await pause();
        lastPause = performance.now();
      } else if (code === CLOSE_OBJECT || code === CLOSE_LIST) {
        brackets.pop();
        commas.pop();
        const depth = brackets.length;
        const part = parts[depth];
        // Anything else is read as a member of the part around it.
        if (!part) continue;
        if ((code === CLOSE_LIST) !== Array.isArray(part.value)) throw new SyntaxError('A bracket is not closed');
        readMembers(text, part, at);
        parts.pop();
        if (depth > 0) parts[depth - 1]!.from = at + 1;
        else if ([text.slice(at + 1), ...pieces.slice(taken)].some(rest => rest.trim()))
          throw new SyntaxError('Something follows the value');
        else return part.value;
      }
    }
  }
  if (parts.length > 0) throw new SyntaxError('The text has no end');
  // There was no place for a cut, so the text is still all there.
  return JSON.parse(text) as unknown;
}

/** Adds the part's members up to `end` to its value. */
function readMembers(text: string, { value, from }: Part, end: number): void {
  const members = text.slice(from, end).trimStart();
  // Behind a member that was a part itself there may be nothing else.
  if (!members) return;
  const [opening, closing] = Array.isArray(value) ? '[]' : '{}';
  if (members[0] !== ',' && members[0] !== opening) throw new SyntaxError('A comma is missing');
  const read = JSON.parse(opening + members.slice(1) + closing) as unknown[] | object;
  const values = Array.isArray(read) ? read : Object.entries(read);
  if (values.length === 0) throw new SyntaxError('A value is missing');
  if (Array.isArray(value)) for (const member of values) value.push(member);
  else for (const [name, member] of values as [string, unknown][]) addField(value, name, member);
}

/** Where the string ends that begins there, or -1. */
function endOfString(text: string, start: number): number {
  let end = start;
  do end = text.indexOf('"', end + 1);
  while (end > 0 && isEscaped(text, end));
  return end;
}

/** An even number of backslashes before it only escape each other. */
function isEscaped(text: string, quote: number): boolean {
  let start = quote;
  while (text.charCodeAt(start - 1) === BACKSLASH) start--;
  return (quote - start) % 2 === 1;
}

/** As `JSON.parse` does it, also for a field named "__proto__". */
function addField(object: object, name: string, value: unknown): void {
  Object.defineProperty(object, name, { value, writable: true, enumerable: true, configurable: true });
}

/** The name before a field's value. */
function nameIn(text: string): string {
  const [name, ...others] = Object.keys(JSON.parse(`{${text}[]}`) as object);
  if (name === undefined || others.length > 0) throw new SyntaxError('A name is missing');
  return name;
}

/** Lets the page do all that waits. A chain of timers would be slowed down by the browser, to some milliseconds each. */
export function pause(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
}
