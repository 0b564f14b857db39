/*
 * Keeps the reseller periods of an account, each with its days, a factor and a switch for being
 * enabled. Requests that name a period go through ownPeriod, which ties it to the account in the
 * path. All writes go through change, which also has the account's charges corrected in the same
 * transaction.
 */
import { z } from 'zod';
import { ownAccount, type Caller } from '../access.ts';
import { correctCharges } from '../bills/corrections.ts';
import type { Queries } from '../database.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeRecords } from '../records.ts';
import { notFound, route, type Route } from '../router.ts';
import { text } from './inputs.ts';

/**
 * Days are texts like 2024-03-01, whose alphabetical order is that of the calendar. The comparison
 * of start and end below relies on this; equal days pass.
 */
const day = z.iso.date('A day is missing');
const period = z.object({
  desc: text,
  duration: z
    .object({ start: day, end: day })
    .refine(({ start, end }) => start <= end, 'The period ends before it starts'),
  factor: z.number().min(0, 'The factor must be 0 or more'),
});

const periods = '/v1/qan/prov/account/:accountId/reseller';
/**
 * The literal type is kept, so the names of the parameters aren't lost in a plain string.
 */
const onePeriod = `${periods}/:resellerId` as const;

/** At which prices a reseller sells an account, and when. A change shows in the next bill. */
export const resellers: Route[] = [
  route('GET', periods, {}, async call => {
    const { id } = await ownAccount(call, call.params.accountId);
    const found = await listRecords(call.engine.database, 'reseller', { having: { accountId: id } });
    return { resellerList: found.map(({ id, data }) => ({ id, ...data })) };
  }),

  route('PUT', periods, { body: period.extend({ enabled: z.boolean() }) }, async call => {
    // The period is stored under the account's id, while the charges are corrected by its number.
    const { id, number } = await ownAccount(call, call.params.accountId);
    await change(call, number, queries => addRecord(queries, 'reseller', { accountId: id, ...call.body }));
  }),

  route('POST', periods, { body: period.extend({ id: z.string() }) }, async call => {
    const { id, ...fields } = call.body;
    const { account } = await ownPeriod(call, call.params.accountId, id);
    // Whether the period is enabled isn't among these fields; that has its own two routes below.
    await change(call, account.number, queries => changeRecord(queries, 'reseller', id, fields));
  }),

  route('DELETE', onePeriod, {}, async call => {
    const { account, reseller } = await ownPeriod(call, call.params.accountId, call.params.resellerId);
    await change(call, account.number, queries => removeRecords(queries, 'reseller', [reseller.id]));
  }),

  ...([true, false] as const).map(enabled =>
    route('POST', `${onePeriod}/${enabled ? 'enable' : 'disable'}`, {}, async call => {
      const { account, reseller } = await ownPeriod(call, call.params.accountId, call.params.resellerId);
      await change(call, account.number, queries => changeRecord(queries, 'reseller', reseller.id, { enabled }));
    }),
  ),
];

/**
 * The write comes first, so that the correction can see it through the same queries. If either
 * fails, neither stays.
 */
async function change(
  { engine }: Caller,
  account: number,
  write: (queries: Queries) => Promise<unknown>,
): Promise<void> {
  const { database } = await engine.ready();
  await database.transaction(async queries => {
    await write(queries);
    await correctCharges(queries, account);
  });
}

async function ownPeriod(call: Caller, accountId: string, resellerId: string) {
  const account = await ownAccount(call, accountId);
  const reseller = await findRecord(call.engine.database, 'reseller', resellerId);
  // A period of another account is answered like one that doesn't exist.
  if (reseller?.data.accountId !== account.id) throw notFound('Reseller period');
  return { account, reseller };
}
