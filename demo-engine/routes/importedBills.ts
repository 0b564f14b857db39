/*
 * Removes stored charges of an account, keeps its list of skipped dimensions, and enters bills by
 * hand. Each handler starts from the caller's own account. Clearing and purging both go through
 * removeCharges, the first limited to chosen items and the second to the period alone, followed by
 * a job. Amounts entered by hand are turned into full charges by enteredBill, so they go through
 * the same enterCharges as other entered charges.
 */
import { z } from 'zod';
import { ownAccount, type ReadableAccount } from '../access.ts';
import { chosenItems } from '../bills/breakdown.ts';
import { enterCharges, removeCharges } from '../sync/enteredCharges.ts';
import { lastDayOf } from '../days.ts';
import { startJob } from '../sync/jobs.ts';
import { changeRecord } from '../records.ts';
import { conflict, invalid, route, type Route } from '../router.ts';
import { filter, includes, maxAmount, month } from './inputs.ts';

/**
 * Months are compared before they become days, so a single month is a valid period. January to
 * February 2024 turns into 2024-01-01 to 2024-02-29.
 */
const months = z
  .object({ start: month, end: month })
  .refine(({ start, end }) => start <= end, 'The period ends before it starts')
  .transform(({ start, end }) => ({ start: `${start}-01`, end: lastDayOf(end) }));

const enteredBills = z.object({
  billList: z.array(z.object({ month, amount: z.number().min(0, 'An amount is below 0').max(maxAmount) })).min(1),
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
      // At least one dimension must hold a value. A filter without values stops here, before any
      // charge is removed.
      if (!wanted.dimensions.some(({ values }) => values.length > 0)) throw invalid('Choose what to clear');
      const { database } = await call.engine.ready();
      // The filter is resolved to item ids first, because removeCharges takes ids rather than
      // dimensions.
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
      // No ids are passed here, so only the account and the period limit what goes. The job starts
      // after the removal has finished.
      await removeCharges(database, account.number, call.body.timePeriod);
      const job = await startJob(database, 'purge_bills', [account.id]);
      return { jobId: job.id };
    },
  ),

  route('GET', '/v1/qan/prov/account/:accountId/bill/skip', {}, async call => {
    const { data } = await ownAccount(call, call.params.accountId);
    return { includes: { dimensions: data.skipped ?? [] } };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bill/skip',
    { body: z.object({ includes: z.object({ dimensions: z.array(filter) }) }) },
    async call => {
      const { id } = await ownAccount(call, call.params.accountId);
      // The submitted list replaces the stored one as a whole, so a client must send the
      // dimensions it wants to keep as well.
      await changeRecord(call.engine.database, 'account', id, { skipped: call.body.includes.dimensions });
    },
  ),

  route('POST', '/v1/qan/prov/account/:accountId/raw', { body: enteredBills }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    // Bills by hand are accepted for this account type alone, before the database is made ready.
    if (account.data.type !== 'CustomCloud') throw conflict('The bills of this account come from its provider');
    const { database } = await call.engine.ready();
    const charges = call.body.billList.map(bill => enteredBill(account, bill));
    await enterCharges(database, account, charges);
  }),
];

/** A month's bill that is known by its amount alone. */
function enteredBill({ id, data }: ReadableAccount, bill: { month: string; amount: number }) {
  // Charges are kept in whole cents, and rounding is needed because 19.99 * 100 gives
  // 1998.9999999999998 in floating point; this makes it 1999.
  const cents = Math.round(bill.amount * 100);
  const name = `Invoice ${bill.month}`;
  // The charge falls on the first day of its month, with price and invoice equal, so no reduction
  // shows. The month is part of the resource id and the mrn: different months give different
  // items, while entering a month again gives the same identifiers.
  return {
    day: `${bill.month}-01`,
    price: cents,
    invoice: cents,
    quantity: 1,
    item: {
      service_code: 'Invoices',
      service_name: 'Invoices',
      region_code: 'global',
      region_name: 'Global',
      resource_id: `invoice-${bill.month}`,
      resource_name: name,
      resource_type_code: 'invoice',
      resource_type_name: 'Invoice',
      mrn: `mrn:${id}:invoice:${bill.month}`,
      charge_code: 'invoice',
      charge_name: name,
      unit: 'months',
      order_type: 'Usage',
      sub_account: data.name,
    },
  };
}
