import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** By then the page has asked for what it shows first. */
const QUIET_MS = 5000;

/**
 * The start leaves some 20 MB of garbage behind, which the runtime collects only when it needs room. An idle program
 * would hold it for as long as it runs.
 */
export function giveBackMemorySoon(): void {
  setTimeout(() => {
    setFlagsFromString('--expose-gc');
    const collect = runInNewContext('gc') as (options: { type: 'major'; flavor: 'last-resort' }) => void;
    collect({ type: 'major', flavor: 'last-resort' });
  }, QUIET_MS).unref();
}
