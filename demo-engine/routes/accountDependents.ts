/*
 * Clears away what refers to an account that is being deleted. Records that hang on it alone are
 * removed, while reports and bill exports that list several accounts are rewritten without it.
 * Every step runs on the queries passed in, so a caller's transaction covers them all.
 */
import type { Queries } from '../database.ts';
import { changeRecord, listRecords, removeMatching, removeRecords } from '../records.ts';

/** Deletes what is about this account alone, and takes it out of what is about several. */
export async function removeDependents(queries: Queries, accountId: string): Promise<void> {
  await removeMatching(queries, 'grant', { targetId: accountId });
  for (const kind of ['discount', 'override', 'reseller', 'vtagGroup'] as const) {
    await removeMatching(queries, kind, { accountId });
  }
  // Rules know their budget only by its id, so they are removed together with it.
  for (const { id } of await listRecords(queries, 'budget', { having: { targetId: accountId } })) {
    await removeMatching(queries, 'budgetRule', { budgetId: id });
    await removeRecords(queries, 'budget', [id]);
  }
  for (const { id, data } of await listRecords(queries, 'report')) {
    const { account, accounts } = data.payload;
    const others = accounts.filter(each => each.accountId !== accountId);
    // A list that was empty from the start doesn't count as emptied, so such a report stays.
    const isEmptied = others.length === 0 && accounts.length > 0;
    if (account.accountId === accountId || isEmptied) await removeRecords(queries, 'report', [id]);
    else if (others.length < accounts.length) {
      await changeRecord(queries, 'report', id, { payload: { ...data.payload, accounts: others } });
    }
  }
  for (const { id, data } of await listRecords(queries, 'billExport')) {
    const accountIds = data.accountIds.filter(each => each !== accountId);
    if (accountIds.length < data.accountIds.length) await changeRecord(queries, 'billExport', id, { accountIds });
  }
}
