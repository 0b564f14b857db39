const AT_ONCE = 8;

let running = 0;
const waiting: (() => void)[] = [];

/**
 * For a question that a view asks of each of many things, in a query for each: a few are under way at a time, since the
 * engine has others to answer, too. Who has left by its turn asks nothing.
 */
export async function inTurn<Answer>(signal: AbortSignal, ask: () => Promise<Answer>): Promise<Answer> {
  if (running < AT_ONCE) running++;
  // Whoever ends leaves its place to the next.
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
