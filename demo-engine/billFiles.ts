/*
 * Keeps a first and a last write time for each account in the export records, and builds the CSV
 * files of a bucket from the charges when they are asked for. writeBillFiles stores nothing but
 * the two times; billFilesOf reads them back, groups the account's charges by month and makes one
 * file for each. The content therefore follows the charges table at the time of reading.
 */
import { createHash } from 'node:crypto';
import { itemsOf } from './bills/items.ts';
import { csvLine } from './csvLine.ts';
import type { Queries } from './database.ts';
import { addMonths } from './days.ts';
import { type BillExportRecord, changeRecord, listRecords, type Stored } from './records.ts';
import { sql } from './sql.ts';

/** An object in a bucket. */
export type BillFile = {
  key: string;
  name: string;
  /** When it was written last. */
  modified: string;
  storageClass: string;
  eTag: string;
  content: string;
};

type MonthlyCharge = {
  month: string;
  item: number;
  quantity: number;
  price: number;
  invoice: number;
  coupon: number;
};

const head = ['Month', 'Service', 'Region', 'Resource', 'Name', 'Charge item', 'Quantity', 'Unit'];
const amounts = ['List price', 'Invoice', 'Coupon'];

/** Has the raw bills of accounts written into their buckets; the files are there once the work has ended. */
export async function writeBillFiles(queries: Queries, accountIds: readonly string[], end: Date): Promise<void> {
  for (const { id, data } of await listRecords(queries, 'billExport')) {
    const last = end.toISOString();
    // Touches only accounts that the record exports and the caller named. `first` survives from an
    // earlier write: a first write sets both times alike, a later one moves `last` alone.
    const now = data.accountIds
      .filter(accountId => accountIds.includes(accountId))
      .map(accountId => [accountId, { first: data.written[accountId]?.first ?? last, last }] as const);
    if (now.length === 0) continue;
    // The old entries are spread first, so accounts that aren't written now keep their times.
    await changeRecord(queries, 'billExport', id, { written: { ...data.written, ...Object.fromEntries(now) } });
  }
}

/** What lies in a bucket for an account: a file for each month that had charges when it was written. */
export async function billFilesOf(
  queries: Queries,
  { data }: Stored<'billExport'>,
  account: Stored<'account'>,
): Promise<BillFile[]> {
  const written = data.written[account.id];
  // `end` may lie ahead of the clock, so the bucket stays empty until the first write has ended.
  // Later writes don't hide the files again, because `first` stays.
  if (!written || Date.parse(written.first) > Date.now()) return [];
  const [charges, items] = await Promise.all([
    queries.rows<MonthlyCharge>(sql`
      select to_char(day, 'YYYY-MM') as month, item, sum(quantity)::float8 as quantity, sum(price)::float8 as price,
        sum(invoice)::float8 as invoice, sum(coupon)::float8 as coupon
      from charges where account = ${account.number} group by 1, 2 order by 1 desc, 2`),
    itemsOf(queries, [account.number]),
  ]);
  const itemById = new Map(items.map(item => [item.id, item]));
  // The query sorts months downwards and groupBy keeps that order, so `age` is 0 for the newest
  // month with charges. Months without charges aren't counted.
  return [...Map.groupBy(charges, ({ month }) => month)].map(([month, rows], age) => {
    const currency = account.data.currency;
    const lines = rows.map(({ item: id, quantity, price, invoice, coupon }) => {
      const item = itemById.get(id)!;
      const what = [item.serviceName, item.regionName, item.resourceId, item.resourceName, item.chargeName];
      return csvLine([month, ...what, quantity, item.unit, price / 100, invoice / 100, coupon / 100]);
    });
    const content = csvLine([...head, ...amounts.map(name => `${name} (${currency})`)]) + lines.join('');
    const name = `${account.id}-${month}.csv`;
    return {
      key: `${folderOf(data, account.id)}${name}`,
      name,
      modified: lastWritten(month, written),
      storageClass: age < 6 ? 'Standard' : 'Infrequent access',
      eTag: createHash('md5').update(content).digest('hex'),
      content,
    };
  });
}

/**
 * With neither prefix nor folder the key would begin with a slash, which is dropped.
 */
const folderOf = ({ filePrefix, folderName }: BillExportRecord, accountId: string) =>
  `${filePrefix}${folderName}/${accountId}/`.replace(/^\//, '');

/** A month that is closed is not written again. */
function lastWritten(month: string, { first, last }: { first: string; last: string }): string {
  // Month 2024-05 closes at 2024-06-04T06:40, moved into the range from `first` to `last`: if
  // `last` is 2024-06-02, that is the answer. ISO strings in UTC compare in order of time.
  const closed = `${addMonths(month, 1)}-04T06:40:00.000Z`;
  const written = closed < first ? first : closed > last ? last : closed;
  return written.slice(0, 19).replace('T', ' ');
}
