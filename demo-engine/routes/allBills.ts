/*
 * Answers with bills that add several accounts together, and with the list of accounts a caller
 * can choose from. Both bill routes turn the share flags of the body into accounts through
 * `chosenAccounts`, then hand these to `billsOf` with the database and today's date. The status
 * route joins the caller's own accounts with the shared ones. Whatever is shared comes from
 * `sharedAccounts`, which gives an account the narrowing of the grant it was found by, so that the
 * bill can respect it.
 */
import { z } from 'zod';
import { holdersOf, narrowingOf, ownAccounts, type Caller, type ReadableAccount } from '../access.ts';
import { allBills as billsOf } from '../bills/allBills.ts';
import { findRecord, listRecords } from '../records.ts';
import { route, type Route } from '../router.ts';
import { granularity, groupBy, timePeriod } from './inputs.ts';

/** Narrows the accounts to those that are shared with the caller, or with one team. */
export const shareNarrowing = z.object({
  userShareOnly: z.boolean().nullish(),
  teamShareOnly: z.object({ enabled: z.boolean().default(false), teamId: z.string().default('') }).nullish(),
});

const query = shareNarrowing.extend({
  groupBy,
  toCurrency: z
    .string()
    .nullish()
    .transform(value => value || 'USD'),
});

/** The bill of all accounts together. */
export const allBills: Route[] = [
  route('POST', '/v1/qan/prov/bill', { body: query.extend({ month: z.string() }) }, async call => {
    const { month, ...rest } = call.body;
    const accounts = await chosenAccounts(call, call.body);
    const { database, today } = await call.engine.ready();
    // A month is a period that starts and ends with itself: 2024-05 becomes start 2024-05 and end
    // 2024-05. Only the first bill of the answer is used.
    const timePeriod = { start: month, end: month };
    const [bill] = await billsOf(database, accounts, today, { ...rest, granularity: 'monthly', timePeriod });
    return { dataPlane: { bill } };
  }),

  route('POST', '/v1/qan/prov/bills', { body: query.extend({ granularity, timePeriod }) }, async call => {
    const accounts = await chosenAccounts(call, call.body);
    const { database, today } = await call.engine.ready();
    return { dataPlane: { bills: await billsOf(database, accounts, today, call.body) } };
  }),

  route('GET', '/v1/qan/prov/bill/status', {}, async call => {
    // An empty id marks an account as the caller's own; a shared one carries the id of its grant.
    const own = (await ownAccounts(call)).map(account => ({ account, rbacAccessId: '' }));
    const shared = await sharedAccounts(call);
    return {
      statusList: [...own, ...shared].map(({ account, rbacAccessId }) => ({
        accountId: account.id,
        rbacAccessId,
        accountName: account.data.name,
        accountType: account.data.type,
      })),
    };
  }),
];

/** The caller's own accounts, or those that are shared with them or with one of their teams. */
export async function chosenAccounts(
  call: Caller,
  { userShareOnly, teamShareOnly }: z.infer<typeof shareNarrowing>,
): Promise<ReadableAccount[]> {
  // A team that is enabled wins over `userShareOnly`. With `enabled` false the team id is ignored
  // and the next choice applies.
  if (teamShareOnly?.enabled) {
    return (await sharedAccounts(call, holderId => holderId === teamShareOnly.teamId)).map(({ account }) => account);
  }
  if (userShareOnly) {
    // What teams share is theirs.
    const { recipients } = await holdersOf(call.engine.database, call.user);
    return (await sharedAccounts(call, holderId => recipients.has(holderId))).map(({ account }) => account);
  }
  return ownAccounts(call);
}

/** What others share with the caller, each account once. */
export async function sharedAccounts({ engine, user }: Caller, through: (holderId: string) => boolean = () => true) {
  const [held, grants] = await Promise.all([holdersOf(engine.database, user), listRecords(engine.database, 'grant')]);
  const holders = new Set([...held.recipients, ...held.teams.map(({ id }) => id)].filter(through));
  const shared = new Map<string, { account: ReadableAccount; rbacAccessId: string }>();
  // The first grant that fits an account decides its narrowing and its access id; later grants for
  // the same account are skipped, not merged. A grant whose account no longer exists adds nothing.
  for (const { id: rbacAccessId, data } of grants) {
    if (data.targetType !== 'account' || !holders.has(data.holderId) || shared.has(data.targetId)) continue;
    const account = await findRecord(engine.database, 'account', data.targetId);
    if (account) shared.set(account.id, { account: { ...account, narrowing: narrowingOf(data) }, rbacAccessId });
  }
  return [...shared.values()];
}
