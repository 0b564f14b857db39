/*
 * Serves the routes for the reseller periods of an account: each has a range of days, a price
 * factor and a switch. Every handler checks the account first, directly through ownAccount when it
 * lists or adds, and through ownPeriod when it touches an existing period.
 */
import { z } from 'zod';
import { ownAccount, type Caller } from '../access.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { notFound, route, type Route } from '../router.ts';
import { text } from './inputs.ts';

/**
 * ISO dates sort as text just as they do in time, so the period below can compare them as strings.
 * Start and end may be the same day.
 */
const day = z.iso.date('A day is missing');
const period = z.object({
  desc: text,
  duration: z
    .object({ start: day, end: day })
    .refine(({ start, end }) => start <= end, 'The period ends before it starts'),
  factor: z.number().min(0, 'The factor must be 0 or more'),
});

/**
 * The paths are read while the module loads and must stand above the routes. The helpers at the
 * end are needed only once a call arrives.
 */
const periods = '/v1/qan/prov/account/:accountId/reseller';
const onePeriod = `${periods}/:resellerId` as const;

/** At which prices a reseller sells an account, and when. */
export const resellers: Route[] = [
  route('GET', periods, {}, async call => {
    const { id } = await ownAccount(call, call.params.accountId);
    const found = await listRecords(call.engine.database, 'reseller', { having: { accountId: id } });
    return { resellerList: found.map(shown) };
  }),

  route('PUT', periods, { body: period.extend({ enabled: z.boolean() }) }, async call => {
    const { id } = await ownAccount(call, call.params.accountId);
    await addRecord(call.engine.database, 'reseller', { accountId: id, ...call.body });
  }),

  route('POST', periods, { body: period.extend({ id: z.string() }) }, async call => {
    // The body has no enabled field, so a change leaves the switch as it was; that has routes of
    // its own.
    const { id, ...change } = call.body;
    const reseller = await ownPeriod(call, call.params.accountId, id);
    await changeRecord(call.engine.database, 'reseller', reseller.id, change);
  }),

  route('GET', onePeriod, {}, async call => ({
    reseller: shown(await ownPeriod(call, call.params.accountId, call.params.resellerId)),
  })),

  route('DELETE', onePeriod, {}, async call => {
    const { id } = await ownPeriod(call, call.params.accountId, call.params.resellerId);
    await removeRecords(call.engine.database, 'reseller', [id]);
  }),

  ...([true, false] as const).map(enabled =>
    route('POST', `${onePeriod}/${enabled ? 'enable' : 'disable'}`, {}, async call => {
      // Enabling and disabling share this handler, which differs only in the value that map passes
      // in.
      const { id } = await ownPeriod(call, call.params.accountId, call.params.resellerId);
      await changeRecord(call.engine.database, 'reseller', id, { enabled });
    }),
  ),
];

/**
 * Owning the account in the path is not enough, as the period's id could belong to another
 * account. Such a period is reported as not found, just like one that doesn't exist.
 */
async function ownPeriod(call: Caller, accountId: string, resellerId: string): Promise<Stored<'reseller'>> {
  const account = await ownAccount(call, accountId);
  const reseller = await findRecord(call.engine.database, 'reseller', resellerId);
  if (reseller?.data.accountId !== account.id) throw notFound('Reseller period');
  return reseller;
}

const shown = ({ id, data }: Stored<'reseller'>) => ({ id, ...data });
