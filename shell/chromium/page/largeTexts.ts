/**
 * Returns a function that waits for the large text of a given number, which arrives over the connection under `path`,
 * and answers its pieces. Brought to the page as source text, so it uses nothing from outside itself.
 */
export function receiveLargeTexts(fetchOwn: typeof fetch): (number: number, path: string) => Promise<string[]> {
  /** By number. An entry is made when the text arrives or when it is asked for, whichever is first. */
  const texts = new Map<number, PromiseWithResolvers<string[]>>();
  const textOf = (number: number) => {
    const text = texts.get(number) ?? Promise.withResolvers<string[]>();
    texts.set(number, text);
    return text;
  };
  let isListening = false;

  const listen = async (path: string) => {
    const source = (await fetchOwn(path)).body!.getReader();
    /** What has come and hasn't been read. */
    let rest = new Uint8Array();
    const readMore = async () => {
      const { value } = await source.read();
      if (!value) throw new Error('The connection to the program has ended');
      return value;
    };
    while (true) {
      while (rest.length < 8) {
        const more = await readMore();
        const joined = new Uint8Array(rest.length + more.length);
        joined.set(rest);
        joined.set(more, rest.length);
        rest = joined;
      }
      const head = new DataView(rest.buffer, rest.byteOffset);
      const number = head.getUint32(0, true);
      const length = head.getUint32(4, true);
      rest = rest.subarray(8);

      const decoder = new TextDecoder();
      const text: string[] = [];
      for (let missing = length; missing > 0;) {
        if (rest.length === 0) rest = await readMore();
        // For more at once the browser takes fresh memory each time, which costs more than the decoding itself.
        const piece = rest.subarray(0, Math.min(missing, 262_144));
        text.push(decoder.decode(piece, { stream: true }));
        missing -= piece.length;
        rest = rest.subarray(piece.length);
      }
      // Texts come in order, so any earlier one that is missing is lost. After a new connection an empty text tells how
      // far the last one got.
      for (const [earlier, { reject }] of texts) {
        if (earlier < number || (earlier === number && length === 0)) reject(new Error('A message was lost'));
      }
      if (length > 0) textOf(number).resolve(text);
    }
  };

  return async (number, path) => {
    if (!isListening) {
      isListening = true;
      listen(path).catch((error: unknown) => {
        isListening = false;
        for (const text of texts.values()) text.reject(error);
      });
    }
    try {
      return await textOf(number).promise;
    } finally {
      texts.delete(number);
    }
  };
}
