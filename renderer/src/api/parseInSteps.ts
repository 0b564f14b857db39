/** After so long the page may answer its user. */
const PAUSE_AFTER_MS = 8;

/** A list or an object that is longer than a step, as far as it has been read. */
interface Part {
  value: unknown[] | Record<string, unknown>;
  /** Where the members begin that haven't been read: at the bracket or comma before them, or behind a long member. */
  from: number;
}

/**
 * Reads a long JSON text, which came in pieces, step by step and with pauses in between, so that the page can go on
 * answering its user. It looks at each character once for places to cut, and leaves the reading to `JSON.parse`. The text
 * is never put together: that alone would keep the page busy.
 */
export async function parseInSteps(pieces: readonly string[], stepSize = 1_000_000): Promise<unknown> {
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  if (length <= stepSize) return JSON.parse(pieces.join('')) as unknown;

  // For each list and object that is open here: its bracket and its last comma, or once more the bracket.
  const brackets: number[] = [];
  const commas: number[] = [];
  // The outermost of them, which have been cut.
  const parts: Part[] = [];

  const readMembers = (text: string, part: Part, end: number) => {
    const piece = text.slice(part.from, end).trimStart();
    // Behind a long member there may be nothing else.
    if (!piece) return;
    const { value } = part;
    const [opening, closing] = Array.isArray(value) ? '[]' : '{}';
    if (piece[0] !== ',' && piece[0] !== opening) throw new SyntaxError('A comma is missing');
    const members = JSON.parse(opening + piece.slice(1) + closing) as unknown[] | object;
    const values = Array.isArray(members) ? members : Object.entries(members);
    if (values.length === 0) throw new SyntaxError('A value is missing');
    if (Array.isArray(value)) for (const member of values) value.push(member);
    else for (const [name, member] of values as [string, unknown][]) addField(value, name, member);
  };

  /** Reads all that is complete before the comma at `end`. */
  const cut = (text: string, end: number) => {
    if (parts.length === 0) {
      const from = brackets[0]!;
      if (text.slice(0, from).trim()) throw new SyntaxError('Something stands before the value');
      parts.push({ value: text[from] === '[' ? [] : {}, from });
    }
    // Each but the innermost ends with a member that is still open.
    for (let depth = parts.length - 1; depth < brackets.length - 1; depth++) {
      const part = parts[depth]!;
      const comma = commas[depth]!;
      if (comma < part.from) throw new SyntaxError('A comma is missing');
      readMembers(text, part, comma);
      const from = brackets[depth + 1]!;
      const value = text[from] === '[' ? [] : {};
      const before = text.slice(comma + 1, from);
      if (!Array.isArray(part.value)) addField(part.value, nameIn(before), value);
      else if (before.trim()) throw new SyntaxError('A comma is missing');
      else part.value.push(value);
      parts.push({ value, from });
    }
    const innermost = parts.at(-1)!;
    readMembers(text, innermost, end);
    innermost.from = end;
  };

  /** What is being looked at: what hasn't been read of the pieces so far. */
  let text = '';
  let at = 0;
  let lastCut = 0;
  let lastPause = performance.now();
  for (let taken = 0; taken < pieces.length;) {
    const step = [text.slice(lastCut)];
    // A member that is longer than a step isn't copied for each of them.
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
      if (code === 0x22) {
        const end = endOfString(text, at);
        // It goes on in the next piece.
        if (end < 0) break;
        at = end;
      } else if (code === 0x7b || code === 0x5b) {
        brackets.push(at);
        commas.push(at);
      } else if (code === 0x2c) {
        commas[commas.length - 1] = at;
        if (at - lastCut < stepSize) continue;
        cut(text, at);
        lastCut = at;
        if (performance.now() - lastPause < PAUSE_AFTER_MS) continue;
        await pause();
        lastPause = performance.now();
      } else if (code === 0x7d || code === 0x5d) {
        const depth = brackets.length - 1;
        const part = parts[depth];
        brackets.pop();
        commas.pop();
        if (!part) continue;
        if ((code === 0x5d) !== Array.isArray(part.value)) throw new SyntaxError('A bracket is not closed');
        readMembers(text, part, at);
        parts.pop();
        if (depth > 0) parts[depth - 1]!.from = at + 1;
        else if ([text.slice(at + 1), ...pieces.slice(taken)].some(rest => rest.trim()))
          throw new SyntaxError('Something follows the value');
        else return part.value;
      }
    }
  }
  // Nothing in it could be cut.
  if (parts.length === 0) return JSON.parse(text) as unknown;
  throw new SyntaxError('The text has no end');
}

/** Where the string ends that begins there, or -1. */
function endOfString(text: string, start: number): number {
  let end = start;
  do end = text.indexOf('"', end + 1);
  while (end > 0 && isEscaped(text, end));
  return end;
}

function isEscaped(text: string, quote: number): boolean {
  let start = quote;
  while (text.charCodeAt(start - 1) === 0x5c) start--;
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

/** Lets the page do all that waits. Timers that follow each other would make it stand idle for some milliseconds each. */
function pause(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
}
