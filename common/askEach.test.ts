/*
 * Runs askEach over twenty numbers against a fake engine that counts its calls, and checks the
 * limit and order, a failure, and an abort from outside. Each test makes its own engine, so the
 * counters in `seen` start at zero.
 */
import { expect, test } from 'vitest';
import { askEach } from './askEach.ts';

const items = Array.from({ length: 20 }, (_, index) => index);

/** Answers once the page has had its turn, and tells how many were asked at the same time. */
function slowEngine(fails?: number) {
  const seen = { asked: 0, running: 0, most: 0, ended: 0 };
  const ask = async (item: number, signal: AbortSignal) => {
    seen.asked++;
    // `running` goes up before the comparison, so that a call counts itself.
    seen.most = Math.max(seen.most, ++seen.running);
    // The listener stays after an answer, so `ended` also counts calls that had finished before
    // the abort.
    signal.addEventListener('abort', () => seen.ended++);
    // Waits of 0, 1 or 2 ms let later items overtake earlier ones; without that, the check of the
    // order would prove little.
    await new Promise(resolve => setTimeout(resolve, item % 3));
    seen.running--;
    if (item === fails) throw new Error('busy');
    return item * 2;
  };
  return { seen, ask };
}

test('asks a few at a time and answers in order', async () => {
  const { seen, ask } = slowEngine();
  const told: number[] = [];
  const signal = new AbortController().signal;
  const answers = await askEach(items, ask, { signal, atOnce: 6, onProgress: answered => told.push(answered) });
  expect(answers).toEqual(items.map(item => item * 2));
  expect(seen.most).toBe(6);
  expect(told.at(-1)).toBe(20);
});

test('one failure ends all the others', async () => {
  const { seen, ask } = slowEngine(4);
  await expect(askEach(items, ask, { signal: new AbortController().signal, atOnce: 3 })).rejects.toThrow('busy');
  const { asked } = seen;
  // Far longer than any one call takes, so a request still being started after the failure would
  // show in `asked`.
  await new Promise(resolve => setTimeout(resolve, 20));
  expect(seen.asked).toBe(asked);
  expect(asked).toBeLessThan(10);
  expect(seen.ended).toBeGreaterThan(0);
});

test('who leaves asks nothing more', async () => {
  const { seen, ask } = slowEngine();
  const view = new AbortController();
  // The very first answer aborts the view's signal, while most items are still unasked.
  const read = askEach(items, ask, { signal: view.signal, atOnce: 2, onProgress: () => view.abort() });
  await expect(read).rejects.toMatchObject({ name: 'AbortError' });
  expect(seen.asked).toBeLessThan(5);
});
