/**
 * Reads a long JSON text piece by piece, with a pause after each, so that the page can go on answering its user. It is
 * also brought to the page as source text, so it uses nothing from outside itself.
 */
export async function parseInSteps(text: string, stepSize = 1_000_000): Promise<unknown> {
  if (text.length <= stepSize) return JSON.parse(text) as unknown;

  const afterSpace = (at: number) => {
    while (' \n\r\t'.includes(text[at] ?? '-')) at++;
    return at;
  };
  const afterString = (at: number) => {
    for (at++; text[at] !== '"'; at++) {
      if (at >= text.length) throw new SyntaxError('A string has no end');
      if (text[at] === '\\') at++;
    }
    return at + 1;
  };
  /** The members of a list or an object from here on that make one step. None: the first alone is longer. */
  const membersFrom = (start: number): { end: number; closes: boolean } | undefined => {
    let depth = 0;
    let lastComma = -1;
    for (let at = start; at < text.length; at++) {
      if (at - start > stepSize) return lastComma < 0 ? undefined : { end: lastComma, closes: false };
      const code = text.charCodeAt(at);
      if (code === 0x22) at = afterString(at) - 1;
      else if (code === 0x7b || code === 0x5b) depth++;
      else if (code === 0x2c && depth === 0) lastComma = at;
      else if ((code === 0x7d || code === 0x5d) && depth-- === 0) return { end: at, closes: true };
    }
    throw new SyntaxError('A list or an object has no end');
  };
  const pause = () => new Promise<void>(resolve => void setTimeout(resolve));

  /** A value that is longer than a step, and where it ends. */
  const readLong = async (start: number): Promise<{ value: unknown; end: number }> => {
    if (text[start] === '"') {
      const end = afterString(start);
      return { value: JSON.parse(text.slice(start, end)), end };
    }
    const isList = text[start] === '[';
    if (!isList && text[start] !== '{') throw new SyntaxError('Neither a list nor an object');
    const list: unknown[] = [];
    const fields: [string, unknown][] = [];
    for (let at = start + 1; ; at++) {
      const members = membersFrom(at);
      if (members) {
        const piece = text.slice(at, members.end);
        if (isList) for (const value of JSON.parse(`[${piece}]`) as unknown[]) list.push(value);
        else fields.push(...Object.entries(JSON.parse(`{${piece}}`) as object));
        at = members.end;
      } else {
        at = afterSpace(at);
        let name = '';
        if (!isList) {
          const nameEnd = afterString(at);
          name = JSON.parse(text.slice(at, nameEnd)) as string;
          at = afterSpace(afterSpace(nameEnd) + 1);
        }
        const long = await readLong(at);
        if (isList) list.push(long.value);
        else fields.push([name, long.value]);
        at = afterSpace(long.end);
      }
      await pause();
      if (text[at] === ',') continue;
      if (text[at] !== (isList ? ']' : '}')) throw new SyntaxError('Neither another member nor the end');
      return { value: isList ? list : Object.fromEntries(fields), end: at + 1 };
    }
  };
  const { value, end } = await readLong(afterSpace(0));
  if (afterSpace(end) < text.length) throw new SyntaxError('Something follows the value');
  return value;
}
