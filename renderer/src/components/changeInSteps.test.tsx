import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));
afterEach(() => localStorage.clear());

/** An engine that holds two halves of a change, and a page that makes it. Another page begins with what is noted. */
const stored = { left: 'old', right: 'old', fails: 0, status: 0 };

async function openPage(goesOn = true) {
  vi.resetModules();
  const { changeInSteps, goOnFor } = await import('./changeInSteps.ts');
  const write = async (half: 'left' | 'right', value: string) => {
    if (stored.fails > 0 && half === 'right') {
      stored.fails -= 1;
      throw Object.assign(new Error('No'), { status: stored.status });
    }
    stored[half] = value;
  };
  const change = changeInSteps('test', {
    ...(goesOn && { goesOn }),
    async finish(value: string) {
      await write('left', value);
      await write('right', value);
    },
    async takeBack() {
      await write('right', 'old');
      await write('left', 'old');
    },
  });
  goOnFor('local me');
  return { begin: () => change.begin('Halves', 'new'), goOnFor };
}

const isNoted = () => localStorage.getItem('changes.unfinished') !== '[]';

test.each([
  { case: 'out of reach: finished as soon as it answers', status: 503, goesOn: true, is: 'new' },
  { case: 'out of reach, and not to be done later: taken back', status: 503, goesOn: false, is: 'old' },
])('an engine that is $case', async ({ status, goesOn, is }) => {
  Object.assign(stored, { left: 'old', right: 'old', fails: 3, status });
  const { begin, goOnFor } = await openPage(goesOn);
  const told = begin().then(
    () => 'new',
    () => 'old',
  );
  await vi.waitFor(() => expect(stored.fails).toBeLessThan(3));
  expect([stored.left, isNoted()]).toEqual(['new', true]);
  // Somebody else signs in meanwhile: nothing is done in their name.
  goOnFor('local you');
  const { fails } = stored;
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(stored.fails).toBe(fails);
  await vi.waitFor(() => {
    goOnFor('local me');
    expect(isNoted()).toBe(false);
  });
  expect([await told, stored.left, stored.right]).toEqual([is, is, is]);
});

test('what the engine refuses is taken back', async () => {
  Object.assign(stored, { left: 'old', right: 'old', fails: 1, status: 400 });
  const { begin } = await openPage();
  await expect(begin()).rejects.toThrow('No');
  await vi.waitFor(() => expect(isNoted()).toBe(false));
  expect([stored.left, stored.right]).toEqual(['old', 'old']);
});

test.each([
  { case: 'finished', goesOn: true, is: 'new' },
  { case: 'taken back', goesOn: false, is: 'old' },
])('a change that was cut off with its page is $case by the next one of the same user', async ({ goesOn, is }) => {
  Object.assign(stored, { left: 'old', right: 'old', fails: Infinity, status: 503 });
  const { begin, goOnFor } = await openPage(goesOn);
  begin().catch(() => undefined);
  await vi.waitFor(() => expect(stored.left).toBe('new'));
  // That page does nothing any more.
  goOnFor('');
  stored.fails = 0;
  await openPage(goesOn);
  await vi.waitFor(() => expect(isNoted()).toBe(false));
  expect([stored.left, stored.right]).toEqual([is, is]);
  // Nobody who leaves now has to wait for it.
  const { unstored } = await import('#page/api/unstored.ts');
  await vi.waitFor(() => expect(unstored.size).toBe(0));
});
