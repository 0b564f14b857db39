/*
 * Serves the routes for virtual tags, each a key with a list of values. Bills refer to tags and
 * values by id, but overrides and other mentions know them by their text, so a rename or deletion
 * has to follow them there too. Changes to an existing tag run through changeTag, which loads the
 * tag again inside a transaction and hands it to the change. Charges are corrected last, when the
 * tag or value is already gone.
 */
import { z } from 'zod';
import { type Caller, isOwn, ownerOf, ownRecord, ownRecords } from '../access.ts';
import { correctCharges } from '../bills/corrections.ts';
import type { Queries } from '../database.ts';
import {
  addRecord,
  changeRecord,
  findRecord,
  holdRecord,
  listRecords,
  removeMatching,
  removeRecords,
  type Stored,
  type VTagRecord,
} from '../records.ts';
import { conflict, notFound, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { newId } from '../users.ts';
import { allocateAlike } from '../virtualTags/allocateAlike.ts';
import { atOnce, writeIntoBills } from '../virtualTags/groups.ts';
import {
  dropMentionedKey,
  dropMentionedValue,
  dropOverrides,
  renameMentionedKey,
  renameMentionedValue,
} from '../virtualTags/mentions.ts';

const name = z.string().trim().min(1, 'A name is missing');
// Bills have this in the place of a value where there is none.
const valueName = name.refine(text => text !== 'N/A', 'A value can\'t be called "N/A"');
/**
 * Without values in the body, a tag is created empty.
 */
const names = z.array(valueName).default([]);
const renamed = z.object({ desc: name });
const valueRenamed = z.object({ desc: valueName });

/** The user's own tags, given to costs whatever the provider tagged. */
export const virtualTags: Route[] = [
  route('GET', '/v1/qan/vt', {}, async call => ({ list: (await ownRecords(call, 'vtag')).map(shownTag) })),

  route('POST', '/v1/qan/vt', { body: z.object({ key: z.string().trim().min(1), values: names }) }, async call => {
    const { engine, body } = call;
    await refuseTwin(call, body.key);
    // Each value gets an id of its own, which stays the same when the value is renamed.
    const added = { key: body.key, values: body.values.map(newValue) };
    const tag = await addRecord(engine.database, 'vtag', added, { owner: ownerOf(call) });
    return { keyId: tag.id };
  }),

  route('GET', '/v1/qan/vt/key/:keyId', {}, async call => shownTag(await tagOf(call, call.params.keyId))),

  // A new name travels as the description.
  route('POST', '/v1/qan/vt/key/:keyId', { body: renamed }, async call => {
    const { desc: name } = call.body;
    // An unchanged name ends here; otherwise refuseTwin would find the tag itself and report a
    // conflict.
    if ((await tagOf(call, call.params.keyId)).data.key === name) return;
    await refuseTwin(call, name);
    await changeTag(call, async (queries, tag) => {
      await changeRecord(queries, 'vtag', tag.id, { key: name });
      // Mentions are found by the old key, so it is taken from the tag as loaded in the
      // transaction. Sharing that transaction, key and mentions change together or not at all.
      await renameMentionedKey(queries, tag.data.key, name);
    });
  }),

  route('DELETE', '/v1/qan/vt/key/:keyId', {}, call =>
    changeTag(call, async (queries, tag) => {
      // Returns the accounts that had overrides with this key. They are kept for the end, since
      // their charges can be corrected only after the tag has left the bills.
      const accounts = await dropOverrides(queries, tag.data.key);
      await dropMentionedKey(queries, tag.data.key);
      await removeMatching(queries, 'vtagGroup', { keyId: tag.id });
      await takeFromBills(queries, tag.id);
      await removeRecords(queries, 'vtag', [tag.id]);
      for (const account of accounts) await correctCharges(queries, account);
    }),
  ),

  route('POST', '/v1/qan/vt/key/:keyId/value', { body: z.object({ values: names }) }, call =>
    changeTag(call, async (queries, { id, data }) => {
      const added = call.body.values;
      const taken = added.find(name => data.values.some(({ value }) => value === name));
      if (taken) throw conflict(`The value "${taken}" exists already`);
      // The whole list is written back. Two additions that both started from the same old list
      // would lose one another's values, which is why it comes from the tag loaded in changeTag.
      await changeRecord(queries, 'vtag', id, { values: [...data.values, ...added.map(newValue)] });
    }),
  ),

  route('POST', '/v1/qan/vt/key/:keyId/value/:valueId', { body: valueRenamed }, call =>
    changeTag(call, async (queries, tag) => {
      const { params, body } = call;
      // The value itself is left out of the comparison, so saving it under its present name is no
      // conflict.
      if (tag.data.values.some(({ id, value }) => value === body.desc && id !== params.valueId)) {
        throw conflict(`The value "${body.desc}" exists already`);
      }
      const old = valueIn(tag, params.valueId);
      // Comparing by identity works because valueIn returns the very element of this array. The id
      // stays, so rows in tagged_items remain valid.
      const values = tag.data.values.map(value => (value === old ? { ...value, value: body.desc } : value));
      await renameMentionedValue(queries, tag.data.key, old.value, body.desc);
      await changeRecord(queries, 'vtag', tag.id, { values });
    }),
  ),

  route('DELETE', '/v1/qan/vt/key/:keyId/value/:valueId', {}, call =>
    changeTag(call, async (queries, tag) => {
      const old = valueIn(tag, call.params.valueId);
      const accounts = await dropOverrides(queries, tag.data.key, old.value);
      await dropMentionedValue(queries, tag.data.key, old.value);
      const having = { keyId: tag.id, valId: old.id };
      // Must be read before the next line removes the groups, as they tell which accounts are
      // affected.
      const groups = await listRecords(queries, 'vtagGroup', { having });
      await removeMatching(queries, 'vtagGroup', having);
      // An account with several groups for this value is handled once.
      for (const accountId of new Set(groups.map(({ data }) => data.accountId))) {
        const account = await findRecord(queries, 'account', accountId);
        // A group can outlast its account, and then there are no bills left to rewrite.
        if (!account) continue;
        await allocateAlike(queries, account, tag.id);
        await writeIntoBills(queries, account, tag.id, atOnce);
      }
      // Clears what still has this value in any bill, also in accounts that had no group for it.
      await takeFromBills(queries, tag.id, old.id);
      await changeRecord(queries, 'vtag', tag.id, { values: tag.data.values.filter(value => value !== old) });
      for (const account of accounts) await correctCharges(queries, account);
    }),
  ),
];

/** Several values are often added or deleted in quick succession. */
async function changeTag(
  call: Caller & { params: { keyId: string } },
  change: (queries: Queries, tag: Stored<'vtag'>) => Promise<void>,
): Promise<void> {
  // Checks that the tag is the caller's. The load inside the transaction goes by id alone and
  // relies on this.
  const { id } = await tagOf(call, call.params.keyId);
  await call.engine.database.transaction(async queries => {
    const tag = await holdRecord(queries, 'vtag', id);
    // The tag may have been deleted between the check and the transaction.
    if (!tag) throw notFound('Virtual tag');
    await change(queries, tag);
  });
}

const newValue = (value: string) => ({ id: newId('vv'), value, desc: '' });

/**
 * Tags have no description of their own, so desc is always empty here.
 */
const shownTag = ({ id, data }: Stored<'vtag'>) => ({ keyId: id, key: data.key, desc: '', values: data.values });

export const tagOf = (call: Caller, keyId: string) => ownRecord(call, 'vtag', keyId, 'Virtual tag');

export function valueIn({ data }: Stored<'vtag'>, valueId: string): VTagRecord['values'][number] {
  const value = data.values.find(({ id }) => id === valueId);
  if (!value) throw notFound('Value');
  return value;
}

/** Takes a value of a virtual tag out of all bills, or all its values. */
const takeFromBills = (queries: Queries, keyId: string, valueId: string | null = null) =>
  queries.rows(sql`
    delete from tagged_items where key_id = ${keyId} and (${valueId}::text is null or value_id = ${valueId})`);

/** Bills, filters and panels know a tag by its key alone, so that it means the same to all who read them. */
async function refuseTwin(call: Caller, key: string): Promise<void> {
  // Searches the tags of all users, not just the caller's; the message then tells the two cases
  // apart.
  const [twin] = await listRecords(call.engine.database, 'vtag', { having: { key } });
  if (!twin) return;
  throw conflict(
    isOwn(twin, call)
      ? `The tag "${key}" exists already`
      : `A colleague has a tag called "${key}", which you can't see here. Please choose another name`,
  );
}
