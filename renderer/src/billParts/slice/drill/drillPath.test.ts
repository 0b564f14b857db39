/*
 * Tests how a drill moves from choice to choice and how its columns are summed, on three small
 * rows. Most cases run `pickValue` on the first column and feed the result to `columnsOf`, as both
 * together decide which columns stand after a click. The sources differ in what their rows can
 * tell: all dimensions, none, or the account alone.
 */
import { expect, test } from 'vitest';
import { money } from '#common/billFixtures.ts';
import type { BillDetailRow } from '#common/billRecords.ts';
import { columnsOf, dimOptions, type DrillSource, type DrillStep, pickValue } from './drillPath.ts';
import { ACCOUNT_DIM, dimsPresent, dimsToDrill, entriesOfRows, rowsOfAccounts } from './drillRows.ts';

/**
 * `money` makes the invoice one and a half times the payment, which the sums in the last test rely
 * on: a payment of 3 gives 4.5.
 */
const row = (payment: number, dims: Record<string, string>): BillDetailRow => ({
  ...money(payment),
  dims: Object.entries(dims).map(([groupBy, key]) => ({ groupBy, groupKey: { key, desc: '' } })),
});

/**
 * The mail row has an empty region, which counts as having no value.
 */
const rows = [
  row(3, { service: 'vm', region: 'north', 'tag::env': 'prod' }),
  row(5, { service: 'vm', region: 'south', 'tag::env': 'prod' }),
  row(2, { service: 'mail', region: '', 'tag::env': 'prod' }),
];
/**
 * By default the catalogue follows the order in which dimensions first occur in the rows: service,
 * region, tag::env. That order decides which column opens next.
 */
const sourceOf = (of: readonly BillDetailRow[], catalogue = [...dimsPresent(of)]): DrillSource => ({
  rows: of,
  present: dimsPresent(of),
  catalogue,
});
const path = (...steps: [string, string | null][]): DrillStep[] => steps.map(([dimId, value]) => ({ dimId, value }));

const known = sourceOf(rows);
/**
 * Without rows nothing rules a dimension out, so the catalogue alone decides.
 */
const unknown = sourceOf([], ['service', 'region', 'tag::env']);
const accounts = sourceOf(
  rowsOfAccounts([{ accountId: 'a1', accountName: 'Shop', accountType: 'AWS', rows: [row(1, {})] }]),
);

test.each<{ case: string; of: DrillSource; from: DrillStep[]; value: string; gives: DrillStep[] }>([
  {
    case: 'a choice opens the next dimension',
    of: known,
    from: path(['service', null]),
    value: 'vm',
    gives: path(['service', 'vm'], ['region', null]),
  },
  {
    case: 'the same choice again takes it back and closes the later columns',
    of: known,
    from: path(['service', 'vm'], ['region', 'north']),
    value: 'vm',
    gives: path(['service', null]),
  },
  {
    case: 'another choice in an earlier column starts again from there',
    of: known,
    from: path(['region', 'north'], ['service', 'vm']),
    value: 'south',
    gives: path(['region', 'south'], ['service', null]),
  },
  {
    case: 'a choice with nothing left to tell apart is the last',
    of: known,
    from: path(['service', null]),
    value: 'mail',
    gives: path(['service', 'mail']),
  },
  {
    case: 'without rows every other dimension but tags may follow',
    of: unknown,
    from: path(['tag::env', null]),
    value: 'prod',
    gives: path(['tag::env', 'prod'], ['service', null]),
  },
  {
    case: 'accounts whose rows know no dimension end the drill',
    of: accounts,
    from: path([ACCOUNT_DIM, null]),
    value: 'a1',
    gives: path([ACCOUNT_DIM, 'a1']),
  },
])('$case', ({ of, from, value, gives }) => expect(columnsOf(of, pickValue(from, 0, value))).toEqual(gives));

// Under mail the region is empty, service is already used and tags are never offered, which leaves
// nothing but the menu's own dimension.
test('a menu offers what has a value under the choices, and always its own dimension', () => {
  expect(dimOptions(known, path(['service', 'mail']), 'region')).toEqual(['region']);
  expect(dimOptions(known, path(['service', 'mail']))).toEqual([]);
});

// All rows have "prod" under tag::env, so for a group of that key the tag is taken for the group's
// own dimension and dropped. For "vm" it stays, and service goes because it is the grouping
// itself.
test('the dimension on which a group is made is not one to take it apart by', () => {
  expect(dimsToDrill(rows, dimsPresent(rows), 'vtag::stage', 'prod')).toEqual(['service', 'region']);
  expect(dimsToDrill(rows, dimsPresent(rows), 'service', 'vm')).toEqual(['region', 'tag::env']);
});

test('a column sums its rows and lists the largest first, without the rows that lack the dimension', () => {
  expect(entriesOfRows(rows, 'region', 'invoice', key => key)).toEqual([
    { key: 'south', label: 'south', cost: 7.5 },
    { key: 'north', label: 'north', cost: 4.5 },
  ]);
});
