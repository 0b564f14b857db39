import { appendFileSync, mkdirSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { rotateLog } from './rotateLog.ts';

/**
 * Opens a log file that moves aside before it passes `maxBytes`; `keep` older ones stay. Answers what writes to it: a
 * text that can't be written is lost, and the next one tries again.
 */
export function openLog(file: string, maxBytes: number, keep: number): (content: string | Uint8Array) => void {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  let size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
  return content => {
    const bytes = Buffer.byteLength(content);
    try {
      if (size + bytes > maxBytes) {
        rotateLog(file, 0, keep);
        size = 0;
      }
      appendFileSync(file, content, { mode: 0o600 });
      size += bytes;
    } catch {
      // Whoever writes has more important things to do.
    }
  };
}
