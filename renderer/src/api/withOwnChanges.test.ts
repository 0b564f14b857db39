import { expect, test } from 'vitest';
import { withOwnChanges } from './withOwnChanges.ts';

/** "a=1 b=1" are two items with a value each. */
const read = (text: string) =>
  text.split(' ').map(item => {
    const [id = '', value = ''] = item.split('=');
    return { id, value };
  });

test.each([
  { case: 'each has changed another item', own: 'a=2 b=1', stored: 'a=1 b=3', is: 'a=2 b=3' },
  { case: 'each has added one', own: 'a=1 b=1 c=1', stored: 'a=1 b=1 d=1', is: 'a=1 b=1 d=1 c=1' },
  { case: 'one was removed here', own: 'b=1', stored: 'a=1 b=2', is: 'b=2' },
  { case: 'others removed one', own: 'a=1 b=1', stored: 'b=1', is: 'b=1' },
  { case: 'others removed what was changed here', own: 'a=2 b=1', stored: 'b=1', is: 'b=1 a=2' },
])('a list that others have changed, too: $case', ({ own, stored, is }) => {
  expect(withOwnChanges(({ id }) => id, read('a=1 b=1'), read(own), read(stored))).toEqual(read(is));
});
