import { expect, test } from 'vitest';
import { withOwnFilters } from './withOwnChanges.ts';

/** "region:eu,us service:" names two filters, of which the second takes any value. */
const read = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map(filter => {
      const [key = '', values = ''] = filter.split(':');
      return { key, values: values.split(',').filter(Boolean) };
    });

test.each([
  {
    case: 'a value added beside another’s',
    own: 'region:eu,us,asia',
    stored: 'region:eu,africa',
    is: 'region:eu,africa,asia',
  },
  { case: 'one value removed by each', own: 'region:eu', stored: 'region:us', is: 'region:eu' },
  { case: 'the filter removed', own: '', stored: 'region:eu,us,africa', is: '' },
  { case: 'any value chosen', own: 'region:', stored: 'region:eu,us,africa', is: 'region:' },
  { case: 'nothing, after others took it away', own: 'region:eu,us', stored: '', is: '' },
  { case: 'another filter added', own: 'region:eu,us service:vm', stored: 'region:eu', is: 'region:eu service:vm' },
])('own changes of filters: $case', ({ own, stored, is }) => {
  const merged = withOwnFilters(read('region:eu,us'), read(own), read(stored));
  expect(merged).toEqual(read(is));
});
