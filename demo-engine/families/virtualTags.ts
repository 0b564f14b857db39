import { z } from 'zod';
import { ownAccounts } from '../access.ts';
import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { conflict, notFound, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { newId } from '../users.ts';

const name = z.string().trim().min(1, 'A name is missing');
// Bills have this in the place of a value where there is none.
const valueName = name.refine(text => text !== 'N/A', 'A value can\'t be called "N/A"');
const names = z.array(valueName).default([]);
const renamed = z.object({ desc: name });
const valueRenamed = z.object({ desc: valueName });

const coverageBody = z.object({
  accountId: z.string(),
  keyId: z.string(),
  start: z.string().nullish(),
  end: z.string().nullish(),
  byMonth: z.boolean().nullish(),
});

const groupsBody = z.object({
  accountId: z.string().default(''),
  keyId: z.string().default(''),
  valId: z.string().default(''),
});

/** The user's own tags, given to costs whatever the provider tagged. */
export const virtualTags: Route[] = [
  route('GET', '/v1/qan/vt', {}, async ({ engine }) => ({
    list: (await listRecords(engine.database, 'vtag')).map(shownTag),
  })),

  route(
    'POST',
    '/v1/qan/vt',
    { body: z.object({ key: z.string().trim().min(1), values: names }) },
    async ({ engine, body }) => {
      await refuseTwin(engine.database, body.key);
      const tag = await addRecord(engine.database, 'vtag', { key: body.key, values: body.values.map(newValue) });
      return { keyId: tag.id };
    },
  ),

  route('GET', '/v1/qan/vt/key/:keyId', {}, async ({ engine, params }) =>
    shownTag(await tagOf(engine.database, params.keyId)),
  ),

  // A new name travels as the description.
  route('POST', '/v1/qan/vt/key/:keyId', { body: renamed }, async ({ engine, params, body }) => {
    const tag = await tagOf(engine.database, params.keyId);
    if (tag.data.key !== body.desc) await refuseTwin(engine.database, body.desc);
    await changeRecord(engine.database, 'vtag', tag.id, { key: body.desc });
  }),

  route('DELETE', '/v1/qan/vt/key/:keyId', {}, async ({ engine, params }) => {
    await engine.database.rows(sql`delete from assignments where key_id = ${params.keyId}`);
    await removeRecords(engine.database, 'vtag', [params.keyId]);
  }),

  route(
    'POST',
    '/v1/qan/vt/key/:keyId/value',
    { body: z.object({ values: names }) },
    async ({ engine, params, body }) => {
      const tag = await tagOf(engine.database, params.keyId);
      const taken = body.values.find(name => tag.data.values.some(({ value }) => value === name));
      if (taken) throw conflict(`The value "${taken}" exists already`);
      await changeRecord(engine.database, 'vtag', tag.id, {
        values: [...tag.data.values, ...body.values.map(newValue)],
      });
    },
  ),

  route('POST', '/v1/qan/vt/key/:keyId/value/:valueId', { body: valueRenamed }, async ({ engine, params, body }) => {
    const tag = await tagOf(engine.database, params.keyId);
    if (tag.data.values.some(({ id, value }) => value === body.desc && id !== params.valueId)) {
      throw conflict(`The value "${body.desc}" exists already`);
    }
    const values = tag.data.values.map(value => (value.id === params.valueId ? { ...value, value: body.desc } : value));
    await changeRecord(engine.database, 'vtag', tag.id, { values });
  }),

  route('DELETE', '/v1/qan/vt/key/:keyId/value/:valueId', {}, async ({ engine, params }) => {
    const tag = await tagOf(engine.database, params.keyId);
    await engine.database.rows(sql`delete from assignments where key_id = ${tag.id} and value_id = ${params.valueId}`);
    await changeRecord(engine.database, 'vtag', tag.id, {
      values: tag.data.values.filter(({ id }) => id !== params.valueId),
    });
  }),

  // What an account has of a value is one group. An empty id stands for all.
  route('POST', '/v1/qan/vt/mapping/groups', { body: groupsBody }, async call => {
    const { accountId, keyId, valId } = call.body;
    const { database, today } = await call.engine.ready();
    const [accounts, tags] = await Promise.all([ownAccounts(call), listRecords(database, 'vtag')]);
    const found = await database.rows<{ account: number; keyId: string; valId: string; mrns: string[] }>(sql`
      select account, key_id as "keyId", value_id as "valId", array_agg(item::text order by item) as mrns
      from assignments join items on items.id = item
      where (${keyId} = '' or key_id = ${keyId}) and (${valId} = '' or value_id = ${valId})
      group by 1, 2, 3 order by 1, 2, 3`);
    const list = found.flatMap(group => {
      const account = accounts.find(({ number }) => number === group.account);
      const value = tags.find(({ id }) => id === group.keyId)?.data.values.find(({ id }) => id === group.valId)?.value;
      if (!account || value === undefined || (accountId && account.id !== accountId)) return [];
      return {
        groupId: `${group.keyId}:${group.valId}:${account.id}`,
        groupName: value,
        accountId: account.id,
        accountName: account.data.name,
        accountType: account.data.type,
        keyId: group.keyId,
        valId: group.valId,
        value,
        mrns: group.mrns,
        includes: null,
        status: 'Applied',
        updatedAt: today,
      };
    });
    return { list };
  }),

  route('POST', '/v1/qan/vt/coverage', { body: coverageBody }, async call => {
    const { accountId, keyId, start, end, byMonth } = call.body;
    const account = (await ownAccounts(call)).find(({ id }) => id === accountId);
    if (!account) throw notFound('Cloud account');
    const { database, today } = await call.engine.ready();
    const months = await database.rows<{ month: string; assigned: number; total: number }>(sql`
      select to_char(day, 'YYYY-MM') as month, sum(invoice - coupon) / 100.0 as total,
        coalesce(sum(invoice - coupon) filter (where value_id is not null), 0) / 100.0 as assigned
      from charges left join assignments on assignments.item = charges.item and key_id = ${keyId}
      where account = ${account.number} and day between ${start ? `${start}-01` : '1970-01-01'} and ${end ? lastDayOf(end) : today}
      group by 1 order by 1`);
    const sum = (field: 'assigned' | 'total') =>
      Math.round(months.reduce((total, month) => total + month[field], 0) * 100) / 100;
    return {
      supported: true,
      coverage: { assigned: sum('assigned'), total: sum('total'), ...(byMonth ? { months } : {}) },
    };
  }),
];

const newValue = (value: string) => ({ id: newId('vv'), value, desc: '' });

const shownTag = ({ id, data }: Stored<'vtag'>) => ({ keyId: id, key: data.key, desc: '', values: data.values });

async function tagOf(queries: Queries, keyId: string): Promise<Stored<'vtag'>> {
  const tag = await findRecord(queries, 'vtag', keyId);
  if (!tag) throw notFound('Virtual tag');
  return tag;
}

async function refuseTwin(queries: Queries, key: string): Promise<void> {
  if ((await listRecords(queries, 'vtag', { having: { key } })).length > 0)
    throw conflict(`The tag "${key}" exists already`);
}
