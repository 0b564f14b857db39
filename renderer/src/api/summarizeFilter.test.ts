/*
 * Feeds stored grants, some with older field names, through `summarizeFilter` and compares the
 * conditions that come out. Null stands for an account shared without any narrowing.
 */
import { expect, test } from 'vitest';
import type { GrantAttributes } from './SharingService.ts';
import { summarizeFilter } from './summarizeFilter.ts';

// The third case drops every dimension for a different reason: no key, no values, an empty list.
// Its tag goes because the key is empty.
test.each([
  { case: 'a whole account', attributes: {}, conditions: null },
  { case: 'cost centres', attributes: { domainId: 'd', unitId: 'u' }, conditions: null },
  {
    case: 'a filter without keys or values',
    attributes: {
      dimensions: [{ values: ['x'] }, { key: 'region' }, { key: 'service', values: [] }],
      tag: { key: '' },
    },
    conditions: null,
  },
  {
    case: 'a tag under its older name',
    attributes: { tags: { key: 'team', values: ['shop'] } },
    conditions: [{ key: 'team', values: 'shop' }],
  },
  {
    case: 'dimensions, one under its older name, and a tag',
    attributes: {
      dimensions: [{ groupBy: 'service', values: ['ECS', 'RDS'] }],
      tag: { key: 'team', values: ['shop'] },
    },
    conditions: [
      { key: 'service', values: 'ECS, RDS' },
      { key: 'team', values: 'shop' },
    ],
  },
])('$case', ({ attributes, conditions }) => {
  // The cast is needed because the cases include older and incomplete shapes.
  expect(summarizeFilter(attributes as GrantAttributes)).toEqual(conditions);
});
