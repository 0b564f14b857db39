import { expect, test } from 'vitest';
import { effectiveFilters } from './AccountRBillSum.tsx';

const fixed = [{ id: 'service', value: ['A'] }];

test.each([
  { case: 'the same dimension', chosen: { id: 'service', value: ['A', 'B'] }, is: fixed },
  { case: 'nothing in common', chosen: { id: 'service', value: ['B'] }, is: [{ id: 'service', value: [] }] },
  { case: 'another dimension', chosen: { id: 'region', value: 'eu' }, is: [...fixed, { id: 'region', value: ['eu'] }] },
])('a column only narrows what is fixed: $case', ({ chosen, is }) => {
  expect(effectiveFilters(fixed, [chosen])).toEqual(is);
});
