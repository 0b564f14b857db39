const AT_ONCE = 8;

let running = 0;
const waiting: (() => void)[] = [];

/**
 * Runs a few of many like requests at a time, for views that ask the same of each of many things: the engine has others
 * to answer, too. A request that is cancelled while it waits is never sent.
 */
export async function inTurn<Answer>(signal: AbortSignal, ask: () => Promise<Answer>): Promise<Answer> {
  if (running < AT_ONCE) running++;
  // The next one that ends hands its place over.
  else await new Promise<void>(resolve => waiting.push(resolve));
  try {
    signal.throwIfAborted();
    return await ask();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else running--;
  }
}
