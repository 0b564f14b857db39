import { expect, test } from 'vitest';
import { searchKeys } from './searchKeys.ts';

const vTag = (key: string, ...values: string[]) => ({
  keyId: key,
  key,
  values: values.map(value => ({ id: value, value })),
});
const vTags = [vTag('Owner', 'Ann'), vTag('Project', 'Shop', 'App'), vTag('Environment', 'Prod', 'staging')];

test.each([
  ['pro', ['1 Project: Shop App', '2 Environment: Prod']],
  ['  ', ['0 Owner: Ann', '1 Project: Shop App', '2 Environment: Prod staging']],
  ['nothing', []],
])('search for "%s"', (search, found) => {
  const shown = searchKeys(vTags, search);
  expect(
    shown.map(({ vTag: { key }, index, values }) => `${index} ${key}: ${values.map(({ value }) => value).join(' ')}`),
  ).toEqual(found);
});
