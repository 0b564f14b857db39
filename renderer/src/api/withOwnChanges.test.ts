import { expect, test } from 'vitest';
import { withOwnFilters } from './withOwnChanges.ts';

const region = (...values: string[]) => ({ key: 'region', values });
const service = (...values: string[]) => ({ key: 'service', values });

test.each([
  {
    case: 'a value added beside another’s',
    own: [region('eu', 'us')],
    stored: [region('eu', 'asia')],
    is: 'eu asia us',
  },
  { case: 'a value removed that others kept', own: [], stored: [region('eu', 'asia')], is: 'asia' },
  { case: 'nothing changed after all was taken away', own: [region('eu')], stored: [], is: undefined },
  { case: 'any value', own: [region('eu'), service()], stored: [region('eu')], is: 'eu', also: service() },
])('filters: $case', ({ own, stored, is, also }) => {
  const merged = withOwnFilters([region('eu')], own, stored);
  expect(merged).toEqual([...(is ? [region(...is.split(' '))] : []), ...(also ? [also] : [])]);
});
