import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { idsOf, useMakeOnce } from './useMakeOnce.ts';

/** A list in which each twin is stored, and whose next answers are lost, or whose next requests are refused. */
function open() {
  // A colleague's, which looks the same.
  const stored = [{ id: '0', name: 'Rule', factor: 0.9 }];
  const fate: ('lost' | 'refused' | 'protected')[] = [];
  let count = 0;
  const { result } = renderHook(() =>
    useMakeOnce({
      findAlike: async ({ name }: { name: string; factor: number }) => idsOf(stored, each => each.name === name),
      async make(fields) {
        const next = fate.shift();
        if (next === 'protected') throw new RemoteReadOnlyError();
        if (next === 'refused') throw Object.assign(new Error('No'), { status: 400 });
        const id = String((count += 1));
        stored.push({ id, ...fields });
        if (next === 'lost') throw Object.assign(new Error('Lost'), { status: 503 });
        return id;
      },
      remove: async id =>
        void stored.splice(
          stored.findIndex(each => each.id === id),
          1,
        ),
    }),
  );
  const make = (factor: number) => result.current({ name: 'Rule', factor });
  return { make, fate, stored, factors: () => stored.map(({ factor }) => factor) };
}

test('what was made although its answer was lost is found, and made once', async () => {
  const { make, fate, factors } = open();
  fate.push('lost');
  await expect(make(0.9)).rejects.toThrow('Lost');
  expect(await make(0.9)).toBe('1');
  expect(factors()).toEqual([0.9, 0.9]);
  // The next one is another one.
  expect(await make(0.9)).toBe('2');
});

test('what the user has changed since takes its place; nothing else gives way', async () => {
  const { make, fate, factors } = open();
  fate.push('lost', 'lost', 'refused');
  await expect(make(0.8)).rejects.toThrow('Lost');
  await expect(make(0.7)).rejects.toThrow('Lost');
  await expect(make(7)).rejects.toThrow('No');
  await make(0.6);
  expect(factors()).toEqual([0.9, 0.6]);
});

test('a read-only workspace has made nothing: what a colleague makes before the next attempt is theirs', async () => {
  const { make, fate, stored, factors } = open();
  fate.push('protected');
  await expect(make(0.8)).rejects.toThrow(RemoteReadOnlyError);
  stored.push({ id: 'theirs', name: 'Rule', factor: 0.5 });
  await make(0.7);
  expect(factors()).toEqual([0.9, 0.5, 0.7]);
});
