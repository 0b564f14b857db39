import { aFewAtATime } from './aFewAtATime.ts';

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
export function askEach<Item, Answer>(
  items: readonly Item[],
  ask: (item: Item, signal: AbortSignal) => Promise<Answer>,
  { signal, atOnce = 8, onProgress }: AskEachOptions = {},
): Promise<Answer[]> {
  const failed = new AbortController();
  const ended = signal ? AbortSignal.any([signal, failed.signal]) : failed.signal;
  const inFew = aFewAtATime(atOnce);
  let answered = 0;
  const answerOf = async (item: Item) => {
    try {
      const answer = await ask(item, ended);
      onProgress?.(++answered);
      return answer;
    } catch (error) {
      failed.abort();
      throw error;
    }
  };
  return Promise.all(items.map(item => inFew(() => answerOf(item), ended)));
}
