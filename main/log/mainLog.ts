import { join } from 'node:path';
import { format } from 'node:util';
import { diagnostics } from '#bridge/diagnostics.ts';
import { userDataPath } from '../desktop.ts';
import { handle } from '../handle.ts';
import { openLog } from './openLog.ts';
import { redact } from './redact.ts';

const MAX_BYTES = 5 * 1024 * 1024;
const LEVELS = ['log', 'info', 'warn', 'error'] as const;

export const tesvoLogDir = (): string => userDataPath('logs');

/**
 * Writes the host's console to "tesvo.log" too: warnings, errors and every line that begins with a module's tag.
 * Answers the way to stop. Without a log folder the host runs on without a log.
 */
export function installMainLog(): () => void {
  let write: ReturnType<typeof openLog>;
  try {
    write = openLog(join(tesvoLogDir(), 'tesvo.log'), MAX_BYTES, 3);
  } catch (error) {
    console.warn('The host runs without a log file:', error);
    return () => {};
  }

  const originals = LEVELS.map(level => [level, console[level]] as const);
  for (const [level, print] of originals) {
    console[level] = (...values: unknown[]) => {
      print.apply(console, values);
      const [first] = values;
      if (level === 'warn' || level === 'error' || (typeof first === 'string' && first.startsWith('['))) {
        write(`${new Date().toISOString()} ${level.toUpperCase()} ${redact(format(...values))}\n`);
      }
    };
  }
  handle(diagnostics, { reportError: text => console.error('[renderer]', text.slice(0, 4000)) });
  return () => {
    for (const [level, print] of originals) console[level] = print;
  };
}
