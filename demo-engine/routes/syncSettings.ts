/*
 * Changes settings on an account's record through routes that first look the account up with
 * ownAccount, so a change lands only on an account that this lookup returns. The chosen bill API
 * and the lock of the whole account are plain fields written by changeRecord. Locked months form a
 * list in the same record, which is edited inside the database instead of being read and written
 * back.
 */
import { z } from 'zod';
import { ownAccount } from '../access.ts';
import { providerOf } from '../providers.ts';
import { changeRecord } from '../records.ts';
import { invalid, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { month } from './inputs.ts';

/** Where a sync reads an account's bills, and which of them it leaves alone. */
export const syncSettings: Route[] = [
  route('POST', '/v1/qan/prov/account/:accountId/billApi', { body: z.object({ billApi: z.string() }) }, async call => {
    const { id, data } = await ownAccount(call, call.params.accountId);
    const { billApi } = call.body;
    if (!providerOf(data.type).billApi?.some(offered => offered.id === billApi)) {
      throw invalid(`${data.type} has no bill API "${billApi}"`);
    }
    await changeRecord(call.engine.database, 'account', id, { billApi });
  }),

  ...([true, false] as const).flatMap(locked => {
    // One pass for each word, so locking and unlocking share their code and differ only in the
    // flag and the path.
    const word = locked ? 'lock' : 'unlock';
    return [
      route('POST', `/v1/qan/prov/account/:accountId/${word}`, {}, async call => {
        const { id } = await ownAccount(call, call.params.accountId);
        await changeRecord(call.engine.database, 'account', id, { locked });
      }),
      route('POST', `/v1/qan/prov/account/:accountId/bill/${word}`, { query: z.object({ month }) }, async call => {
        const { number } = await ownAccount(call, call.params.accountId);
        // The update first takes the month out of the list and then appends this array. Locking
        // 2024-05 twice therefore leaves it there once, and unlocking appends nothing, so only the
        // removal counts.
        const added = JSON.stringify(locked ? [call.query.month] : []);
        // In one step: several months are often locked in quick succession.
        await call.engine.database.rows(sql`
          update records set updated_at = now(), data = jsonb_set(data, '{billLockMonthly}',
            coalesce(data -> 'billLockMonthly', '[]') - ${call.query.month}::text || ${added}::jsonb)
          where number = ${number}`);
      }),
    ];
  }),
];
