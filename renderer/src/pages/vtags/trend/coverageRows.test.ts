import { expect, test } from 'vitest';
import { coverageRow, leastCoveredFirst, trimMonths } from './coverageRows.ts';

const month = (name: string, assigned: number, total: number) => ({ month: name, assigned, total });
const answer = (...months: ReturnType<typeof month>[]) => ({
  supported: true,
  coverage: { assigned: 0, total: 0, months },
});

test('accounts stand by their last month, and months before any costs are left out', () => {
  const rows = [
    coverageRow('unsupported', { supported: false }),
    coverageRow('no costs now', answer(month('2025-02', 1, 2), month('2025-03', 0, 0))),
    coverageRow('covered', answer(month('2025-01', 0, 0), month('2025-03', 5, 5))),
    coverageRow('begun', answer(month('2025-03', 1, 4))),
  ];
  expect(trimMonths(['2025-01', '2025-02', '2025-03'], rows)).toEqual(['2025-02', '2025-03']);
  expect(leastCoveredFirst(rows, '2025-03').map(({ account }) => account)).toEqual([
    'begun',
    'covered',
    'no costs now',
    'unsupported',
  ]);
  expect(trimMonths(['2025-01'], rows)).toEqual([]);
});
