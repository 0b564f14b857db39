/** After so long the page may answer its user. */
const PAUSE_AFTER_MS = 8;

/**
 * Reads a long JSON text, which came in pieces, step by step and with pauses in between, so that the page can go on
 * answering its user. The text is never put together: that alone would keep the page busy.
 */
export async function parseInSteps(pieces: readonly string[], stepSize = 1_000_000): Promise<unknown> {
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  if (length <= stepSize) return JSON.parse(pieces.join('')) as unknown;

  const reader = new StepReader(stepSize);
  let lastPause = performance.now();
  for (let taken = 0; taken < pieces.length;) {
    const first = taken;
    // At least as much as is unread: a member that is longer than a step would otherwise be copied with every step.
    for (let missing = Math.max(stepSize, reader.unread); missing > 0 && taken < pieces.length; taken++)
      missing -= pieces[taken]!.length;
    reader.append(pieces.slice(first, taken));
    while (reader.readStep()) {
      if (performance.now() - lastPause < PAUSE_AFTER_MS) continue;
      await pause();
      lastPause = performance.now();
    }
    if (reader.isComplete) return reader.end(pieces.slice(taken));
  }
  return reader.end([]);
}

const QUOTE = 0x22;
const COMMA = 0x2c;
const OPEN_LIST = 0x5b;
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
 * Looks at each character once, to know which lists and objects are open there. At the first comma after a step it has
 * `JSON.parse` read all members that are complete, and puts them into the lists and objects that they belong to.
 */
class StepReader {
  readonly #stepSize: number;
  /** The text from the last cut on. All places below are counted in it. */
  #text = '';
  /** The next character to look at. */
  #at = 0;
  /** Everything before this place has been read. */
  #cut = 0;
  /** The opening brackets of what is open at `#at`, the outermost first. */
  readonly #brackets: number[] = [];
  /** The last comma in each of them; before the first comma the bracket again. */
  readonly #commas: number[] = [];
  /** Of what is open the outermost, down to where the last cut was made. */
  readonly #parts: Part[] = [];
  /** The outermost part, once its closing bracket has come. */
  #whole: Part | undefined;

  constructor(stepSize: number) {
    this.#stepSize = stepSize;
  }

  get unread(): number {
    return this.#text.length - this.#cut;
  }

  get isComplete(): boolean {
    return this.#whole !== undefined;
  }

  append(pieces: readonly string[]): void {
    const cut = this.#cut;
    this.#text = [this.#text.slice(cut), ...pieces].join('');
    this.#at -= cut;
    for (const places of [this.#brackets, this.#commas]) for (const depth of places.keys()) places[depth]! -= cut;
    for (const part of this.#parts) part.from -= cut;
    this.#cut = 0;
  }

  /** Goes on to the next cut. False: there is none before the text or the value ends. */
  readStep(): boolean {
    const text = this.#text;
    for (let at = this.#at; at < text.length; at++) {
      const code = text.charCodeAt(at);
      if (code === QUOTE) {
        const end = endOfString(text, at);
        if (end < 0) {
          // The string goes on in the next piece.
          this.#at = at;
          return false;
        }
        at = end;
      } else if (code === OPEN_OBJECT || code === OPEN_LIST) {
        this.#brackets.push(at);
        this.#commas.push(at);
      } else if (code === COMMA) {
        this.#commas[this.#commas.length - 1] = at;
        if (at - this.#cut < this.#stepSize) continue;
        this.#cutAt(at);
        this.#at = at + 1;
        return true;
      } else if (code === CLOSE_OBJECT || code === CLOSE_LIST) {
        this.#close(at, code === CLOSE_LIST);
        if (!this.#whole) continue;
        this.#at = at + 1;
        return false;
      }
    }
    this.#at = text.length;
    return false;
  }

  /** The value, behind which nothing may follow. */
  end(rest: readonly string[]): unknown {
    if (this.#whole) {
      if ([this.#text.slice(this.#at), ...rest].some(text => text.trim()))
        throw new SyntaxError('Something follows the value');
      return this.#whole.value;
    }
    if (this.#parts.length > 0) throw new SyntaxError('The text has no end');
    // There was no place for a cut, so the text is still all there.
    return JSON.parse(this.#text) as unknown;
  }

  /** Reads all that is complete before the comma at `end`. What is open there is a part from now on. */
  #cutAt(end: number): void {
    const text = this.#text;
    if (this.#parts.length === 0) {
      const from = this.#brackets[0]!;
      if (text.slice(0, from).trim()) throw new SyntaxError('Something stands before the value');
      this.#parts.push({ value: emptyLike(text[from]), from });
    }
    for (let depth = this.#parts.length; depth < this.#brackets.length; depth++) {
      const outer = this.#parts[depth - 1]!;
      const comma = this.#commas[depth - 1]!;
      if (comma < outer.from) throw new SyntaxError('A comma is missing');
      this.#readMembers(outer, comma);
      const from = this.#brackets[depth]!;
      const value = emptyLike(text[from]);
      const before = text.slice(comma + 1, from);
      if (!Array.isArray(outer.value)) addField(outer.value, nameIn(before), value);
      else if (before.trim()) throw new SyntaxError('A comma is missing');
      else outer.value.push(value);
      this.#parts.push({ value, from });
    }
    const innermost = this.#parts.at(-1)!;
    this.#readMembers(innermost, end);
    innermost.from = end;
    this.#cut = end;
  }

  #close(at: number, isList: boolean): void {
    this.#commas.pop();
    this.#brackets.pop();
    const depth = this.#brackets.length;
    const part = this.#parts[depth];
    // Anything else is read as a member of the part around it.
    if (!part) return;
    if (isList !== Array.isArray(part.value)) throw new SyntaxError('A bracket is not closed');
    this.#readMembers(part, at);
    this.#parts.pop();
    if (depth === 0) this.#whole = part;
    else this.#parts[depth - 1]!.from = at + 1;
  }

  /** Adds the part's members up to `end` to its value. */
  #readMembers({ value, from }: Part, end: number): void {
    const text = this.#text.slice(from, end).trimStart();
    // Behind a member that was a part itself there may be nothing else.
    if (!text) return;
    const [opening, closing] = Array.isArray(value) ? '[]' : '{}';
    if (text[0] !== ',' && text[0] !== opening) throw new SyntaxError('A comma is missing');
    const members = JSON.parse(opening + text.slice(1) + closing) as unknown[] | object;
    const values = Array.isArray(members) ? members : Object.entries(members);
    if (values.length === 0) throw new SyntaxError('A value is missing');
    if (Array.isArray(value)) for (const member of values) value.push(member);
    else for (const [name, member] of values as [string, unknown][]) addField(value, name, member);
  }
}

const emptyLike = (bracket: string | undefined): Part['value'] => (bracket === '[' ? [] : {});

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
  while (text[start - 1] === '\\') start--;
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
