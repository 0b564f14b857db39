/*
 * Pins down how a value chosen above the table joins the table's own column filters, by comparing
 * whole results, so the order of columns and of values counts too.
 */
import { expect, test } from 'vitest';
import { mergeExternalFilter } from './listRequest.ts';

const idle = { id: 'flags', value: 'idleEip', label: 'Idle' };
const region = { id: 'region', value: ['Frankfurt'] };

// In the third case idleEip goes behind eipBandwidthOver within flags, and region keeps its place;
// the label of the choice is in no expected result.
test.each([
  { case: 'nothing chosen above', own: [region], external: null, asked: [region] },
  { case: 'a column of its own', own: [region], external: idle, asked: [region, { id: 'flags', value: ['idleEip'] }] },
  {
    case: 'a column with other values',
    own: [{ id: 'flags', value: ['eipBandwidthOver'] }, region],
    external: idle,
    asked: [{ id: 'flags', value: ['eipBandwidthOver', 'idleEip'] }, region],
  },
  {
    case: 'a value that is chosen already',
    own: [{ id: 'flags', value: ['idleEip'] }],
    external: idle,
    asked: [{ id: 'flags', value: ['idleEip'] }],
  },
  { case: 'a filter without values', own: [{ id: 'tags' }], external: null, asked: [{ id: 'tags', value: [] }] },
])('filters meet: $case', ({ own, external, asked }) => expect(mergeExternalFilter(own, external)).toEqual(asked));
