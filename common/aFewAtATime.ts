/**
 * Runs what it is given, a few works at a time. One that is cancelled while it waits never begins.
 */
export function aFewAtATime(atOnce: number) {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async <Result>(work: () => Promise<Result>, signal?: AbortSignal): Promise<Result> => {
    if (running < atOnce) running++;
    // The next one that ends hands its place over.
    else await new Promise<void>(resolve => waiting.push(resolve));
    try {
      signal?.throwIfAborted();
      return await work();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else running--;
    }
  };
}
