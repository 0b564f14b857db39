import { unstored } from '#page/api/unstored.ts';
import { createStore } from './createStore.ts';

/** Before the user is told why it takes so long, in milliseconds. */
const SILENCE_MS = 400;

/** While the user is told what is being stored: takes their answer. */
export const leaveQuestion = createStore<((leaves: boolean) => void) | null>(null);

let asked: Promise<boolean> | undefined;

/** Waits until all that the user has changed is stored, before the page is left. False: they would rather stay. */
export function mayLeave(): Promise<boolean> {
  asked ??= ask().finally(() => (asked = undefined));
  return asked;
}

async function ask(): Promise<boolean> {
  const answer = Promise.withResolvers<boolean>();
  const look = () => unstored.size === 0 && answer.resolve(true);
  const stop = unstored.subscribe(look);
  for (const each of unstored) void each.store();
  look();
  const timer = setTimeout(() => leaveQuestion.set(answer.resolve), SILENCE_MS);
  const leaves = await answer.promise;
  stop();
  clearTimeout(timer);
  leaveQuestion.set(null);
  return leaves;
}
