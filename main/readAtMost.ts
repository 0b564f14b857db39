/** A stream's whole content; undefined when it is longer than that. */
export async function readAtMost(bytes: number, stream: AsyncIterable<Uint8Array>): Promise<Buffer | undefined> {
  const pieces = await piecesAtMost(bytes, stream);
  return pieces && Buffer.concat(pieces);
}

/** The same as it came, which spares a large content a copy. */
export async function piecesAtMost(
  bytes: number,
  stream: AsyncIterable<Uint8Array>,
): Promise<Uint8Array[] | undefined> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  // Leaving the loop cancels the rest.
  for await (const piece of stream) {
    size += piece.length;
    if (size > bytes) return undefined;
    pieces.push(piece);
  }
  return pieces;
}
