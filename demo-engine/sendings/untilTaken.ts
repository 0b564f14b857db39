import { log } from '../log.ts';
import { EngineError } from '../router.ts';

const minute = 60_000;

/** A refusal stays one: a channel that is switched off, a share that has ended. Anything else may pass. */
export const mayPass = (error: unknown): boolean => !(error instanceof EngineError) || error.status >= 500;

const underWay = new Set<Promise<unknown>>();
let isEnding = false;

/**
 * For the end of the program. What is being sent counts as told already, so it leaves first, or is noted as still due; what
 * hasn't begun is due again at the next start.
 */
export async function finishSending(): Promise<void> {
  isEnding = true;
  await Promise.allSettled(underWay);
}

/**
 * Sends what is due, and tries again after 1, 4, 16 and 64 minutes while that fails: a waking computer may have no network
 * yet. Only the first attempt is waited for. `send` must look anew at what is still due.
 */
export async function untilTaken(what: string, send: () => Promise<unknown>, pause = minute): Promise<void> {
  if (isEnding) return;
  const sending = send();
  underWay.add(sending);
  try {
    await sending;
  } catch (error) {
    log('WARN', 'sendings', `${what}: ${String(error)}`);
    if (!mayPass(error) || pause > 64 * minute) return;
    setTimeout(() => void untilTaken(what, send, 4 * pause), pause).unref();
  } finally {
    underWay.delete(sending);
  }
}
