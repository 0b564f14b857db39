/*
 * Checks that a short name grows from the end of the path until it is unique: "Web" occurs twice,
 * so "Shop/Web" and "Labs/Web" are needed. The root gets no entry.
 */
import { expect, test } from 'vitest';
import { namedUnits } from './namedUnits.ts';

test('cost centres with the same last name go by as much of their path as tells them apart', () => {
  const paths = ['/', '/Shop', '/Shop/Web', '/Labs/Web', '/Shop/Web/Search', '/Labs/Web/Search', '/Labs/Search'];
  const units = namedUnits(paths.map(name => ({ id: name, name })));
  expect(units.map(({ shortName }) => shortName)).toEqual([
    'Shop',
    'Shop/Web',
    'Labs/Web',
    'Shop/Web/Search',
    'Labs/Web/Search',
    'Labs/Search',
  ]);
});
