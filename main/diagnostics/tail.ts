import { open } from 'node:fs/promises';

/**
 * The end of a text file, at most `max` bytes of it; null when it can't be read. It begins with a whole line: of a cut
 * one nobody could tell any more which part is secret.
 */
export async function tail(file: string, max: number): Promise<string | null> {
  try {
    await using handle = await open(file);
    const { size } = await handle.stat();
    const buffer = Buffer.alloc(Math.min(size, max));
    const { bytesRead } = await handle.read(buffer, 0, buffer.length, size - buffer.length);
    const text = buffer.toString('utf8', 0, bytesRead);
    return size > max ? text.slice(text.indexOf('\n') + 1 || text.length) : text;
  } catch {
    return null;
  }
}
