import { expect, test } from 'vitest';
import { existingFilters, withoutGone } from './existingFilters.ts';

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
  const found = existingFilters([region, { key: 'vtag::team', values: ['shop'] }], tags);
  const filterOf = ([key = '', ...values]: string[]) => ({ key, values });
  expect(found.gone).toEqual(gone ? [filterOf(gone)] : []);
  expect(withoutGone(found)).toEqual(is ? [region, filterOf(is)] : [region]);
});
