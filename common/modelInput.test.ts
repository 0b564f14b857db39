/*
 * Checks what a schema built by modelInput makes of null and empty texts: left out where a field
 * is optional or has a default, taken as given where it is required. The table runs two schemas,
 * one of them also with a list whose entries have fields of their own.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { createStructureSchema } from './governanceTools.ts';
import { modelInput } from './modelInput.ts';

const renaming = modelInput({ id: z.string().min(1), name: z.string(), top: z.number().default(20) });

test.each([
  { case: 'may be left out: it is', schema: createStructureSchema, given: { newDomain: null, newUnits: '' }, is: {} },
  {
    case: 'may be left out of a list’s entry: it is',
    schema: createStructureSchema,
    given: { newUnits: [{ name: 'Shop', parent: null }] },
    is: { newUnits: [{ name: 'Shop' }] },
  },
  {
    case: 'has a default: it gets that',
    schema: renaming,
    given: { id: 'a', name: 'b', top: null },
    is: { id: 'a', name: 'b', top: 20 },
  },
  {
    case: 'may be empty: it is a value',
    schema: renaming,
    given: { id: 'a', name: '' },
    is: { id: 'a', name: '', top: 20 },
  },
  { case: 'must be filled: refused', schema: renaming, given: { id: '', name: 'b' }, is: undefined },
  { case: 'must be given: refused', schema: renaming, given: { id: 'a', name: null }, is: undefined },
])('a model gives nothing for a field that $case', ({ schema, given, is }) => {
  // A refused input yields no data, so undefined in the table stands for a refusal. toEqual takes
  // a key that holds undefined for a missing one.
  expect(schema.safeParse(given).data).toEqual(is);
});
