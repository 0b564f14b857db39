/*
 * Checks the treemap from amounts to labels: which chip a change gets, which ink a fill needs, and
 * how `treemapTree` folds groups and items. `group` derives each total from its items, refunds
 * included, and `shape` strips the invisible marks from the names to make the trees comparable.
 */
import { expect, test } from 'vitest';
import { AREA_COLORS } from './chartTheme.ts';
import { changeChip, inkOn } from './treemapLabels.ts';
import { type TreemapGroup, treemapTree, visibleName } from './treemapTree.ts';

const labels = { added: 'New', gone: 'Removed' };

// A change below 1 % gets no chip, as from 100 to 100.5, and from 1000 % on the figure is capped.
// Without a positive amount before there is no percentage to tell, so the chip says "New".
test.each([
  { now: 105, before: 100, chip: '▲ 5.00%' },
  { now: 50, before: 100, chip: '▼ 50.00%' },
  { now: 2100, before: 100, chip: '▲ >999%' },
  { now: 100, before: 100.004, chip: undefined },
  { now: 100.5, before: 100, chip: undefined },
  { now: 10, before: 0, chip: 'New' },
  { now: 0, before: 10, chip: 'Removed' },
])('from $before to $now the chip says $chip', ({ now, before, chip }) => {
  expect(changeChip(now, before, labels)?.text).toBe(chip);
});

test('text is white on the fills of groups and dark on a lighter colour', () => {
  // "transparent" has no channels to read and falls back to white.
  expect([...AREA_COLORS, 'transparent'].map(inkOn)).toEqual(Array.from({ length: 7 }, () => '#ffffff'));
  // The luminance is about 0.23, which gives white a contrast of 3.8 and the dark ink 4.7.
  expect(inkOn('rgb(5 150 105)')).toBe('#18181b');
});

const group = (name: string, items: TreemapGroup['items']): TreemapGroup => ({
  name,
  total: items.reduce((sum, item) => sum + item.value, 0),
  items,
});
const shape = (groups: TreemapGroup[]) =>
  treemapTree(groups, 'Others').map(({ name, children }) => [
    visibleName(name),
    ...children.map(leaf => `${visibleName(leaf.name)} ${leaf.size}`),
  ]);

test('small items become one, whose past is the sum of what is known of theirs', () => {
  const items = [
    { name: 'large', value: 980 },
    { name: 'just large enough', value: 20 },
    { name: 'small', value: 1, prev: 0 },
    { name: 'smaller', value: -1 },
  ];
  // The total is 1000, so an item needs 20 to stand by itself, and exactly 20 is enough. The small
  // ones, 1 and -1, cancel out and leave nothing to draw as "Others".
  expect(shape([group('Web', items)])).toEqual([['Web', 'large 980', 'just large enough 20']]);

  // Now 1 and 3 fold into 4. A past of 0 counts as known, so theirs is 0 + 4.
  const known = [items[0]!, items[2]!, { name: 'another', value: 3, prev: 4 }];
  const [web] = treemapTree([group('Web', known)], 'Others');
  expect(web!.children.at(-1)).toMatchObject({ size: 4, prev: 4 });
});

test('a refund takes up no room', () => {
  const refunded = [group('Web', [{ name: 'a', value: 10 }]), group('Refunds', [{ name: 'b', value: -4 }])];
  expect(shape(refunded)).toEqual([['Web', 'a 10']]);
  expect(shape([group('Refunds', [{ name: 'b', value: -4 }])])).toEqual([]);
});

test('twelve groups are shown, of thirteen the last two become one', () => {
  const groups = Array.from({ length: 13 }, (_, index) => group(`g${index}`, [{ name: 'same', value: 100 }]));
  expect(shape(groups.slice(0, 12))).toHaveLength(12);
  expect(shape(groups).at(-1)).toEqual(['Others', 'Others 200']);
  // The raw names, marks included, must all differ: the charting library finds its nodes by them,
  // and here "same" and "Others" repeat.
  const names = treemapTree(groups, 'Others').flatMap(({ name, children }) => [
    name,
    ...children.map(leaf => leaf.name),
  ]);
  expect(new Set(names).size).toBe(names.length);
});
