import { act, render } from '@testing-library/react';
import { MemoryRouter, useLocation, useSearchParams } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useToday } from '#page/components/useToday.ts';
import { urlPeriod } from './urlPeriod.ts';
import { usePickPeriod } from './usePickPeriod.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 20, 8, 40) }));
afterEach(() => void vi.useRealTimers());

test.each([
  { case: 'back in the running month', picks: ['2026-04', '2026-05'], search: '?groupBy=region', inJune: '2026-06' },
  { case: 'back from a range', picks: ['2026-W20', '2026-05'], search: '?groupBy=region', inJune: '2026-06' },
  { case: 'at a month that is over', picks: ['2026-04'], search: '?groupBy=region&month=2026-04', inJune: '2026-04' },
])('a view that stays open $case shows $inJune in June', ({ picks, search, inJune }) => {
  let [pick, shown, address]: [ReturnType<typeof usePickPeriod>, string, string] = [() => {}, '', ''];
  function View() {
    pick = usePickPeriod();
    shown = urlPeriod(useSearchParams()[0], useToday());
    address = useLocation().search;
    return null;
  }
  render(
    <MemoryRouter initialEntries={['/bills/accounts?groupBy=region']}>
      <View />
    </MemoryRouter>,
  );
  for (const key of picks) act(() => pick(key));
  expect([address, shown]).toEqual([search, picks.at(-1)]);
  act(() => void vi.advanceTimersByTime(20 * 86_400_000));
  expect(shown).toBe(inJune);
});

test('a month that is over stays where it is picked in the first days of the next, which views don’t open with yet', () => {
  vi.setSystemTime(new Date(2026, 5, 2, 8, 40));
  const addresses: string[] = [];
  let pick: ReturnType<typeof usePickPeriod> = () => {};
  function View() {
    pick = usePickPeriod();
    addresses.push(useLocation().search);
    return null;
  }
  render(
    <MemoryRouter>
      <View />
    </MemoryRouter>,
  );
  for (const key of ['2026-06', '2026-05']) act(() => pick(key));
  expect(addresses.slice(-2)).toEqual(['?month=2026-06', '?month=2026-05']);
});
