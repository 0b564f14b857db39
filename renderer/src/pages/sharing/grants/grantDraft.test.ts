/*
 * Checks that a stored grant survives being opened in the editor and saved, and that a new draft
 * yields a request only once it is complete. The first table sends each grant through draftOf and
 * then grantOf. The second lays changes over one empty draft and compares what grantOf returns,
 * null included.
 */
import { expect, test } from 'vitest';
import { draftOf, grantOf, type StoredGrant } from './grantDraft.ts';

/**
 * Only the attributes vary between account grants, so a case shows just the part that decides the
 * scope.
 */
const account = (attributes: object | null): StoredGrant => ({
  id: 'g',
  targetType: 'account',
  targetId: 'a',
  attributes,
});
/**
 * For a single cost centre targetId equals unitId; for a whole organisation unitId is empty and
 * targetId is the organisation's id, as in `unit('d', '')`.
 */
const unit = (targetId: string, unitId: string): StoredGrant => ({
  id: 'g',
  targetType: 'unit',
  targetId,
  attributes: { domainId: 'd', unitId },
});
const service = { key: 'service', values: ['ECS'] };
const team = { key: 'team', values: ['shop'] };

// A row gives `attributes` only where saving changes the stored form: null becomes {}, older names
// become today's, and an empty filter becomes {}. The other rows must come back exactly as stored.
test.each([
  { case: 'a whole account', stored: account({}) },
  { case: 'an account without attributes', stored: account(null), attributes: {} },
  { case: 'a part of an account', stored: account({ dimensions: [service], tag: team }) },
  {
    case: 'a tag filter under its older name',
    stored: account({ tags: team }),
    attributes: { dimensions: [], tag: team },
  },
  {
    case: 'a dimension under its older name',
    stored: account({ dimensions: [{ groupBy: 'service', values: ['ECS'] }] }),
    attributes: { dimensions: [service] },
  },
  { case: 'a filter without conditions', stored: account({ dimensions: [] }), attributes: {} },
  { case: 'one cost centre', stored: unit('u', 'u') },
  { case: 'a whole organisation', stored: unit('d', '') },
])('$case is saved as it was opened', ({ stored, attributes = stored.attributes }) => {
  const { targetType, targetId } = stored;
  expect(grantOf(draftOf(stored))).toEqual({ targetType, targetId, attributes });
});

/**
 * Without a grant the draft is of type account with empty ids, `narrowed` off and `allUnits` on.
 * So the last case below, which sets unitId 'u' but leaves `allUnits` alone, is granted for
 * organisation 'd' with an empty unitId.
 */
const fresh = draftOf(undefined);
test.each([
  { case: 'no account', change: {}, grant: null },
  {
    case: 'a filter that names nothing yet',
    change: { accountId: 'a', narrowed: true },
    grant: null,
  },
  {
    case: 'a tag key',
    change: { accountId: 'a', narrowed: true, tag: { key: 'team', values: [] } },
    grant: { targetType: 'account', targetId: 'a', attributes: { dimensions: [], tag: { key: 'team', values: [] } } },
  },
  {
    case: 'a filter that was turned off again',
    change: { accountId: 'a', dimensions: [service] },
    grant: { targetType: 'account', targetId: 'a', attributes: {} },
  },
  { case: 'no organisation', change: { targetType: 'unit' as const, accountId: 'a' }, grant: null },
  { case: 'no cost centre', change: { targetType: 'unit' as const, domainId: 'd', allUnits: false }, grant: null },
  {
    case: 'a cost centre and then all of them',
    change: { targetType: 'unit' as const, domainId: 'd', unitId: 'u' },
    grant: { targetType: 'unit', targetId: 'd', attributes: { domainId: 'd', unitId: '' } },
  },
])('a new grant with $case', ({ change, grant }) => {
  expect(grantOf({ ...fresh, ...change })).toEqual(grant);
});
