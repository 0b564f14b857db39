interface AskEachOptions {
  signal?: AbortSignal | undefined;
  /** Requests that run at the same time. */
  atOnce?: number;
  /** Is told how many have been answered. */
  onProgress?: (answered: number) => void;
}

/**
 * Asks one question of many things, a few at a time: the engine has others to answer, too. It is all or nothing, so the
 * first failure ends it, as the signal does.
 */
export async function askEach<Item, Answer>(
  items: readonly Item[],
  ask: (item: Item, signal: AbortSignal) => Promise<Answer>,
  { signal, atOnce = 8, onProgress }: AskEachOptions = {},
): Promise<Answer[]> {
  const failed = new AbortController();
  const ended = signal ? AbortSignal.any([signal, failed.signal]) : failed.signal;
  const answers = Array.from<Answer>({ length: items.length });
  let next = 0;
  let answered = 0;
  async function work() {
    while (next < items.length) {
      ended.throwIfAborted();
      const at = next++;
      answers[at] = await ask(items[at]!, ended);
      onProgress?.(++answered);
    }
  }
  try {
    await Promise.all(Array.from({ length: Math.min(atOnce, items.length) }, work));
    return answers;
  } catch (error) {
    failed.abort();
    throw error;
  }
}
