import { expect, test } from 'vitest';
import { withFormerNames } from '#page/api/withFormerNames.ts';
import { existingFilters, withoutGone } from './existingFilters.ts';

const tag = (keyId: string, key: string, ...values: string[]) => {
  return { keyId, key, values: values.map((value, index) => ({ id: `${keyId}${index}`, value })) };
};
const region = { key: 'region', values: ['eu'] };

test.each([
  { case: 'what is there, with or without costs', is: ['vtag::team', 'shop'] },
  { case: 'a renamed value', now: [tag('a', 'team', 'web', 'app')], is: ['vtag::team', 'web'] },
  { case: 'a renamed tag', now: [tag('a', 'squad', 'shop', 'app')], is: ['vtag::squad', 'shop'] },
  {
    case: 'a new tag that has got the name of the renamed one',
    now: [tag('a', 'squad', 'shop'), tag('b', 'team', 'shop')],
    is: ['vtag::team', 'shop'],
  },
  { case: 'a deleted value', now: [tag('b', 'team', 'app')], gone: ['vtag::team', 'shop'] },
  { case: 'a deleted tag', now: [], gone: ['vtag::team', 'shop'] },
])('a filter by a virtual tag finds $case', ({ now, is, gone }) => {
  const first = [tag('a', 'team', 'shop', 'app')];
  // Read twice after the change: names of long ago aren't forgotten.
  const tags = now ? withFormerNames(now, withFormerNames(now, first)) : first;
  const found = existingFilters([region, { key: 'vtag::team', values: ['shop'] }], tags);
  const filterOf = ([key = '', ...values]: string[]) => ({ key, values });
  expect(found.gone).toEqual(gone ? [filterOf(gone)] : []);
  expect(withoutGone(found)).toEqual(is ? [region, filterOf(is)] : [region]);
});
