import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { today } from '#common/period.ts';
import { billPeriodText } from './billPeriodText.ts';
import { explorerPeriod } from './explorerPeriod.ts';
import { periodParams } from './periodParams.ts';
import { patchSearch } from './patchSearch.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2025, 4, 20) });
});
afterEach(() => {
  vi.useRealTimers();
});

const read = (search: string) => explorerPeriod(new URLSearchParams(search), today());

describe('an address of any age is understood', () => {
  test.each([
    { search: '', key: '2025-05', view: 'smb' },
    { search: 'period=2025-03-01~2025-03-31', key: '2025-03', view: 'smb' },
    { search: 'period=2025-Q1&type=smbd&day=2025-02-02', key: '2025-Q1', view: 'history' },
    { search: 'type=smbd&day=2025-03-05&month=2025-01', key: '2025-03-05', view: 'smbd' },
    { search: 'type=sdb&start=2025-03-05&end=2025-03-09', key: '2025-03-05~2025-03-09', view: 'sdb' },
    { search: 'start=2025-01&end=2025-03', key: '2025-01-01~2025-03-31', view: 'sdb' },
    { search: 'start=2024-10&end=2025-03', key: '2024-10-01~2025-03-31', view: 'history' },
    { search: 'end=2025-03-10&month=2025-01', key: '2025-03-10', view: 'smbd' },
    { search: 'period=nonsense', key: '2025-05', view: 'smb' },
  ])('"$search" is $key, drawn as $view', ({ search, key, view }) => {
    expect(read(search)).toMatchObject({ periodKey: key, viewType: view });
  });

  test('in the first days of a month the last one shows', () => {
    vi.setSystemTime(new Date(2025, 4, 3));
    expect(read('').periodKey).toBe('2025-04');
  });
});

test.each([
  // Nothing has been billed by then: the current month is shown in its place.
  { period: '2099-01', sends: ['monthly', '2025-05', '2025-05'] },
  { period: '2025-Q2', sends: ['monthly', '2025-04', '2025-05'] },
  // A span that begins inside a month is sent by its days, or it would grow.
  { period: 'last-120d', sends: ['daily', '2025-01-21', '2025-05-20'] },
  { period: '2025-W21', sends: ['daily', '2025-05-19', '2025-05-25'] },
])('$period sends what it covers', ({ period, sends: [granularity, start, end] }) => {
  expect(read(`period=${period}`).report).toEqual({ granularity, start, end });
});

test('choosing a quarter and then a month leaves only the month', () => {
  const opened = '?type=smbd&day=2025-03-05&grant=g&start=2025-01';
  const quarter = patchSearch(opened, periodParams('2025-Q1'));
  expect(quarter).toBe('?grant=g&period=2025-Q1');
  expect(patchSearch(quarter, periodParams('2025-02'))).toBe('?grant=g&month=2025-02');
});

test.each([
  { period: '2025-Q1', name: '2025-01 ~ 2025-03' },
  { period: 'last-120d', name: '2025-01-21 ~ 2025-05-20' },
])("a tab calls $period $name: a part of a month isn't named by all of it", ({ period, name }) => {
  expect(billPeriodText(read(`period=${period}`))).toBe(name);
});
