/*
 * Freezes one month of a ruleset and releases it again. Locking reads the month's book, copies the
 * charges of each entry into locked_charges, and then stores the book as JSON with every entry
 * pointing to its own copy. That pointer of ruleset, month and entry number is what later reads of
 * charges go by. Unlocking drops both the book and the copies.
 */
import { loadRates } from '../bills/rates.ts';
import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { Stored } from '../records.ts';
import { ratesPerDollar } from '../sample/rates.ts';
import { sql } from '../sql.ts';
import { readBook, type Entry, type Source } from './book.ts';
import { monthOf } from './rules.ts';

/**
 * Keeps all that a month's numbers are made of: tree, rules, mounted costs, rates and the charges themselves. Whatever
 * changes afterwards, even an account that is deleted, leaves them alone.
 */
export async function lockMonth(
  source: Source,
  domain: Stored<'domain'>,
  rulesetId: string,
  month: string,
): Promise<void> {
  const { database } = source;
  // A month that is locked already keeps its first copy, as a second run would add its charges
  // again.
  if ((await monthOf(database, rulesetId, month)).locked) return;
  const book = await readBook(source, domain, rulesetId, month);
  const rates = await loadRates(database, source.today);
  const locked: Entry[] = [];
  // The position in the book becomes the entry number, so stored entries must keep their order.
  for (const [entry, content] of book.entries.entries()) {
    await keepCharges(database, content, { rulesetId, month, entry });
    locked.push({ ...content, account: withoutSecrets(content.account), locked: { rulesetId, month, entry } });
  }
  const frozen = {
    ...book,
    entries: locked,
    rates: Object.fromEntries(Object.keys(ratesPerDollar).map(code => [code, rates.factor('USD', code, month)])),
  };
  // Stored last, so that the month counts as locked only once its charges are copied.
  await database.rows(sql`
    insert into ruleset_months (ruleset_id, month, locked, book) values (${rulesetId}, ${month}, true, ${JSON.stringify(frozen)})
    on conflict (ruleset_id, month) do update set locked = true, book = excluded.book`);
}

export async function unlockMonth(queries: Queries, rulesetId: string, month: string): Promise<void> {
  await queries.rows(sql`
    update ruleset_months set locked = false, book = null where ruleset_id = ${rulesetId} and month = ${month}`);
  // The copying insert has no conflict clause, so rows left here would get in the way of the next
  // lock.
  await queries.rows(sql`delete from locked_charges where ruleset_id = ${rulesetId} and month = ${month}`);
}

async function keepCharges(
  queries: Queries,
  { account, locked }: Entry,
  to: NonNullable<Entry['locked']>,
): Promise<void> {
  // An entry that points to a locked month is copied from there, not from the current charges.
  const source = locked
    ? sql`locked_charges where ruleset_id = ${locked.rulesetId} and month = ${locked.month} and entry = ${locked.entry} and`
    : sql`billed_charges where`;
  await queries.rows(sql`
    insert into locked_charges
    select ${to.rulesetId}, ${to.month}, ${to.entry}::int, account, day, item, price, invoice, coupon, coalesce(quantity, 0), overridden
    from ${source} account = ${account.number} and day between ${`${to.month}-01`} and ${lastDayOf(to.month)}`);
}

/**
 * Returns a copy, so the account in the book just read keeps its credentials.
 */
const withoutSecrets = (account: Stored<'account'>): Stored<'account'> => ({
  ...account,
  data: { ...account.data, credentials: {}, ext: {} },
});
