import { expect, test } from 'vitest';
import { goneFilters, withoutGone } from './goneFilters.ts';

const tag = (keyId: string, key: string, ...values: string[]) => {
  return { keyId, key, values: values.map((value, index) => ({ id: `${keyId}${index}`, value })) };
};
const region = { key: 'region', values: ['eu'] };

test.each([
  { case: 'what is there, with or without costs', is: ['vtag::team', 'shop'] },
  { case: 'a deleted value', now: [tag('b', 'team', 'app')], gone: ['vtag::team', 'shop'] },
  { case: 'a deleted tag', now: [], gone: ['vtag::team', 'shop'] },
])('a filter by a virtual tag finds $case', ({ now, is, gone }) => {
  const tags = now ?? [tag('a', 'team', 'shop', 'app')];
  const filters = [region, { key: 'vtag::team', values: ['shop'] }];
  const found = goneFilters(filters, tags);
  const filterOf = ([key = '', ...values]: string[]) => ({ key, values });
  expect(found).toEqual(gone ? [filterOf(gone)] : []);
  expect(withoutGone(filters, found)).toEqual(is ? [region, filterOf(is)] : [region]);
});
