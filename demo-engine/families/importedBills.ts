/*
 * Serves the requests by which a user clears, purges, skips or enters the bills of one account.
 * Each handler gets the account through ownAccount before it touches charges or records. Clearing
 * and purging take whole months, which the schema has turned into days by the time a handler runs.
 * Amounts entered by hand pass through enteredBill, which makes charges of them for enterCharges.
 */
import { z } from 'zod';
import { ownAccount, type ReadableAccount } from '../access.ts';
import { enterCharges, purgeCharges, removeCharges } from '../bills/enteredCharges.ts';
import { chosenItems } from '../bills/items.ts';
import { lastDayOf } from '../days.ts';
import { startJob } from '../jobs.ts';
import { changeRecord } from '../records.ts';
import { conflict, invalid, route, type Route } from '../router.ts';
import { tellOfCharges } from '../sendings/tellOfCharges.ts';
import { filter, includes, month } from './inputs.ts';

/**
 * The check runs before the transform and compares the months as text. Equal months pass, so a
 * period of one month is fine.
 */
const months = z
  .object({ start: month, end: month })
  .refine(({ start, end }) => start <= end, 'The period ends before it starts')
  .transform(({ start, end }) => ({ start: `${start}-01`, end: lastDayOf(end) }));

/** What the column of cents holds at most. An invoice in rupiah or dong easily is more: it takes several charges. */
const mostCents = 2_000_000_000;
/**
 * The cap of 1e12 keeps a bill at 1e14 cents at most. A number still holds that exactly, and
 * enteredBill splits it into no more than 50,000 charges.
 */
const enteredBills = z.object({
  billList: z.array(z.object({ month, amount: z.number().min(0, 'An amount is below 0').max(1e12) })).min(1),
});

/** What of an account's bills the engine keeps, forgets, leaves out or is told by hand. */
export const importedBills: Route[] = [
  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bills/clear',
    { body: z.object({ timePeriod: months, includes }) },
    async call => {
      const account = await ownAccount(call, call.params.accountId);
      const { timePeriod, includes: wanted } = call.body;
      // A dimension without values doesn't count as a choice, so a list of empty ones is refused
      // before anything is removed.
      if (!wanted.dimensions.some(({ values }) => values.length > 0)) throw invalid('Choose what to clear');
      const { database } = await call.engine.ready();
      const items = await chosenItems(database, account.number, { includes: wanted });
      await removeCharges(
        database,
        account.number,
        timePeriod,
        items.map(({ id }) => id),
      );
    },
  ),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bills/purge',
    { body: z.object({ timePeriod: months }) },
    async call => {
      const account = await ownAccount(call, call.params.accountId);
      const { database } = await call.engine.ready();
      // Purging comes before the job is made: if it throws, no job is left that tells of it.
      await purgeCharges(database, account, call.body.timePeriod);
      const job = await startJob(database, 'purge_bills', [account.id]);
      return { jobId: job.id };
    },
  ),

  route('GET', '/v1/qan/prov/account/:accountId/bill/skip', {}, async call => {
    const { data } = await ownAccount(call, call.params.accountId);
    // An account that never had anything skipped has no such list, and the answer is an empty one.
    return { includes: { dimensions: data.skipped ?? [] } };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bill/skip',
    { body: z.object({ includes: z.object({ dimensions: z.array(filter) }) }) },
    async call => {
      const { id } = await ownAccount(call, call.params.accountId);
      // The list is passed on as it came, not joined with the stored one, so a caller has to send
      // all filters that should stay.
      await changeRecord(call.engine.database, 'account', id, { skipped: call.body.includes.dimensions });
    },
  ),

  route('POST', '/v1/qan/prov/account/:accountId/raw', { body: enteredBills }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    // Only accounts of this type take amounts by hand. The others are refused before any charge is
    // made up.
    if (account.data.type !== 'CustomCloud') throw conflict('The bills of this account come from its provider');
    const charges = call.body.billList.flatMap(bill => enteredBill(account, bill));
    await enterCharges(await call.engine.ready(), account, charges);
    tellOfCharges(call.engine);
  }),
];

/** A month's bill that is known by its amount alone. */
function enteredBill({ id, data }: ReadableAccount, bill: { month: string; amount: number }) {
  // Rounding matters, since 4.35 * 100 gives a little less than 435 in floating point.
  const cents = Math.round(bill.amount * 100);
  // An amount of 0 needs no part by division, but still gets one charge, of 0.
  const count = Math.max(Math.ceil(cents / mostCents), 1);
  // Every part is full except perhaps the last. An amount of 50,000,000 is 5,000,000,000 cents and
  // gives three charges of 2, 2 and 1 billion cents. Each has a quantity of 1/3, so that together
  // they still are one month of the same item.
  return Array.from({ length: count }, (_, index) => Math.min(cents - index * mostCents, mostCents)).map(part => ({
    day: `${bill.month}-01`,
    price: part,
    invoice: part,
    quantity: 1 / count,
    item: {
      service_code: 'Invoices',
      service_name: 'Invoices',
      region_code: 'global',
      region_name: 'Global',
      resource_id: `invoice-${bill.month}`,
      resource_name: `Invoice ${bill.month}`,
      resource_type_code: 'invoice',
      resource_type_name: 'Invoice',
      mrn: `mrn:${id}:invoice:${bill.month}`,
      charge_code: 'invoice',
      charge_name: 'Invoice',
      unit: 'months',
      order_type: 'Usage',
      sub_account: data.name,
      // All that the month will cost.
      cadence: 'month' as const,
      last_day: `${bill.month}-01`,
    },
  }));
}
