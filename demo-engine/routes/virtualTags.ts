/*
 * Lets users create, list, rename and delete their own tag keys and the values under them, where
 * one stored record holds a key together with its whole list of values. Handlers that work on an
 * existing key load it through tagOf, test the new names for clashes and only then write. Where a
 * change also touches mentions, groups or tagged items, everything goes through one transaction,
 * so that a failure halfway leaves the tag and its uses in step.
 */
import { z } from 'zod';
import { type Caller, ownerOf, ownRecord, ownRecords } from '../access.ts';
import type { Queries } from '../database.ts';
import {
  addRecord,
  changeRecord,
  listRecords,
  removeMatching,
  removeRecords,
  type Stored,
  type VTagRecord,
} from '../records.ts';
import { conflict, notFound, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { newId } from '../users.ts';
import { renameMentionedKey, renameMentionedValue } from '../virtualTags/mentions.ts';

/**
 * Trimming comes before the length check, so "   " shrinks to nothing and is refused, while " Team
 * " is kept as "Team".
 */
const name = z.string().trim().min(1, 'A name is missing');
// Bills have this in the place of a value where there is none.
const valueName = name.refine(text => text !== 'N/A', 'A value can\'t be called "N/A"');
/**
 * A body without the list counts as an empty one, so a key can be created first and given its
 * values later.
 */
const names = z.array(valueName).default([]);
const renamed = z.object({ desc: name });
const valueRenamed = z.object({ desc: valueName });

/** The user's own tags, given to costs whatever the provider tagged. */
export const virtualTags: Route[] = [
  route('GET', '/v1/qan/vt', {}, async call => ({ list: (await ownRecords(call, 'vtag')).map(shownTag) })),

  route('POST', '/v1/qan/vt', { body: z.object({ key: z.string().trim().min(1), values: names }) }, async call => {
    const { engine, body } = call;
    await refuseTwin(engine.database, body.key);
    const added = { key: body.key, values: body.values.map(newValue) };
    const tag = await addRecord(engine.database, 'vtag', added, { owner: ownerOf(call) });
    return { keyId: tag.id };
  }),

  route('GET', '/v1/qan/vt/key/:keyId', {}, async call => shownTag(await tagOf(call, call.params.keyId))),

  // A new name travels as the description.
  route('POST', '/v1/qan/vt/key/:keyId', { body: renamed }, async call => {
    const { engine, params, body } = call;
    const tag = await tagOf(call, params.keyId);
    // Saving the present name has to end here: refuseTwin would find this very record and report a
    // conflict with itself.
    if (tag.data.key === body.desc) return;
    await refuseTwin(engine.database, body.desc);
    await engine.database.transaction(async queries => {
      await changeRecord(queries, 'vtag', tag.id, { key: body.desc });
      await renameMentionedKey(queries, tag.data.key, body.desc);
    });
  }),

  route('DELETE', '/v1/qan/vt/key/:keyId', {}, async call => {
    const { engine, params } = call;
    const tag = await tagOf(call, params.keyId);
    await engine.database.transaction(async queries => {
      // Groups and tagged items refer to the key by its id, so they go in the same transaction as
      // the record. Otherwise they could outlive it.
      await removeGroups(queries, { keyId: tag.id });
      await removeRecords(queries, 'vtag', [tag.id]);
    });
  }),

  route('POST', '/v1/qan/vt/key/:keyId/value', { body: z.object({ values: names }) }, async call => {
    const { engine, params, body } = call;
    const tag = await tagOf(call, params.keyId);
    // One clash refuses the whole request before anything is written. The plain truth test below
    // is enough, since the schema lets no empty name through.
    const taken = body.values.find(name => tag.data.values.some(({ value }) => value === name));
    if (taken) throw conflict(`The value "${taken}" exists already`);
    await changeRecord(engine.database, 'vtag', tag.id, {
      values: [...tag.data.values, ...body.values.map(newValue)],
    });
  }),

  route('POST', '/v1/qan/vt/key/:keyId/value/:valueId', { body: valueRenamed }, async call => {
    const { engine, params, body } = call;
    const tag = await tagOf(call, params.keyId);
    // The value's own id is left out of the comparison, so saving it under its present name is no
    // conflict.
    if (tag.data.values.some(({ id, value }) => value === body.desc && id !== params.valueId)) {
      throw conflict(`The value "${body.desc}" exists already`);
    }
    // This is the very object from the tag's list, which is why the next line can pick it out with
    // ===. A copy would match nothing.
    const old = valueIn(tag, params.valueId);
    const values = tag.data.values.map(value => (value === old ? { ...value, value: body.desc } : value));
    await engine.database.transaction(async queries => {
      await renameMentionedValue(queries, tag.data.key, old.value, body.desc);
      await changeRecord(queries, 'vtag', tag.id, { values });
    });
  }),

  route('DELETE', '/v1/qan/vt/key/:keyId/value/:valueId', {}, async call => {
    const { engine, params } = call;
    const tag = await tagOf(call, params.keyId);
    const old = valueIn(tag, params.valueId);
    await engine.database.transaction(async queries => {
      // With valId given, only this value's groups and items go; the key's other values keep
      // theirs.
      await removeGroups(queries, { keyId: tag.id, valId: old.id });
      await changeRecord(queries, 'vtag', tag.id, { values: tag.data.values.filter(value => value !== old) });
    });
  }),
];

/**
 * The id is made once and survives renaming, because a rename replaces only the text.
 */
const newValue = (value: string) => ({ id: newId('vv'), value, desc: '' });

const shownTag = ({ id, data }: Stored<'vtag'>) => ({ keyId: id, key: data.key, desc: '', values: data.values });

export const tagOf = (call: Caller, keyId: string) => ownRecord(call, 'vtag', keyId, 'Virtual tag');

/**
 * Hands out the element of the list itself, not a copy, and both the rename and the delete handler
 * compare by that identity. An unknown id throws instead of returning undefined.
 */
export function valueIn({ data }: Stored<'vtag'>, valueId: string): VTagRecord['values'][number] {
  const value = data.values.find(({ id }) => id === valueId);
  if (!value) throw notFound('Value');
  return value;
}

/** Takes values out of all accounts and their bills. */
async function removeGroups(queries: Queries, having: { keyId: string; valId?: string }): Promise<void> {
  await removeMatching(queries, 'vtagGroup', having);
  // Without a valId the null makes the first half of the "or" true, so all items of the key are
  // deleted. With one, that half is false and only rows with that value_id go.
  const { keyId, valId = null } = having;
  await queries.rows(sql`
    delete from tagged_items where key_id = ${keyId} and (${valId}::text is null or value_id = ${valId})`);
}

/** Bills, filters and panels know a tag by its key alone, so that it means the same to all who read them. */
async function refuseTwin(queries: Queries, key: string): Promise<void> {
  // The search isn't narrowed to the caller, so a key that a colleague uses is taken for
  // everybody.
  if ((await listRecords(queries, 'vtag', { having: { key } })).length > 0)
    throw conflict(`The tag "${key}" exists already`);
}
