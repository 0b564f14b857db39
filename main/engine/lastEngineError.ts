import { open } from 'node:fs/promises';

const FAILURE = /panic:|failed to connect|FATAL|SQLSTATE/;
/** Time, level and source, before the message. */
const PREFIX = /^\S+\s+(?:ERROR|WARN|INFO)\s+\S+\s+/;

/** The last line since `offset` in which the engine says why it failed. */
export async function lastEngineError(logFile: string, offset: number): Promise<string | undefined> {
  try {
    await using log = await open(logFile);
    const { size } = await log.stat();
    const { buffer, bytesRead } = await log.read({
      buffer: Buffer.alloc(Math.max(0, size - offset)),
      position: offset,
    });
    const lines = buffer.toString('utf8', 0, bytesRead).split('\n');
    return lines
      .findLast(line => FAILURE.test(line))
      ?.replace(PREFIX, '')
      .trim()
      .slice(0, 300);
  } catch {
    return undefined;
  }
}
