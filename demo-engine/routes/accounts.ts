/*
 * Lists, connects, changes and deletes cloud accounts, and tells which permissions and credentials
 * their providers want. A new account is checked against its provider's definition, stored, filled
 * with sample charges up to today and handed to a sync job. Reading a single account works through
 * a grant too, but changing, deleting and checking its stored credentials go through ownAccount.
 * Accounts are sent out by way of shownAccount, which masks passwords and leaves out internal
 * fields.
 */
import { z } from 'zod';
import { ownAccount, ownAccounts, ownerOf, readableAccount, type Caller } from '../access.ts';
import { forgetAccount } from '../allocation/rules.ts';
import { correctCharges } from '../bills/corrections.ts';
import { expiredSecret, hasExpired } from '../sync/expiredSecret.ts';
import { startJob } from '../sync/jobs.ts';
import { canValidate, permissionsOf, policiesOf } from '../permissions.ts';
import { providerDefinitions, providerOf } from '../providers.ts';
import { addRecord, changeRecord, removeRecords, type AccountRecord, type Stored } from '../records.ts';
import { conflict, EngineError, invalid, route, type Route } from '../router.ts';
import { addAccountItems, postUntilToday } from '../sample/fill.ts';
import { sampleFleets } from '../sample/newAccount.ts';
import { sql } from '../sql.ts';
import { newId } from '../users.ts';
import { removeDependents } from './accountDependents.ts';

/**
 * Null and missing both become an empty record, so the checks can look up fields and go through
 * values without testing for it first.
 */
const credential = z
  .record(z.string(), z.string())
  .nullish()
  .transform(value => value ?? {});
const ext = z.record(z.string(), z.unknown()).nullish();
const cron = z.object({
  enabled: z.boolean().optional(),
  spec: z.string().optional(),
  scheduled: z.boolean().optional(),
});

/**
 * Trimming comes before the length check, so a name of spaces alone is refused.
 */
const newAccount = z.object({
  name: z.string().trim().min(1, 'A name is missing'),
  type: z.string(),
  desc: z.string().default(''),
  location: z.string().default(''),
  defaultGroupBy: z.string().default('service'),
  credential,
  ext,
});

/**
 * Unlike in newAccount, the texts have no defaults here: a default would overwrite the stored
 * description or location whenever a change doesn't mention it.
 */
const accountChange = z.object({
  name: z.string().trim().min(1, 'A name is missing').optional(),
  desc: z.string().optional(),
  location: z.string().optional(),
  defaultGroupBy: z.string().optional(),
  credential: credential.optional(),
  cronSpec: cron.optional(),
  resourceCronSpec: cron.optional(),
  ext,
});

const permissionCheck = z.object({ accountId: z.string().default(''), type: z.string(), credential });

/** Cloud accounts and the providers that they can be connected to. */
export const accounts: Route[] = [
  route('GET', '/v1/qan/prov/types', {}, () => ({ defList: providerDefinitions })),

  route('GET', '/v1/qan/prov/account', {}, async call => ({
    accountList: (await ownAccounts(call)).map(shownAccount),
  })),

  route('PUT', '/v1/qan/prov/account', { body: newAccount }, async call => {
    const { body } = call;
    const definition = providerDefinitions.find(({ name }) => name === body.type);
    if (!definition) throw invalid(`Unknown provider "${body.type}"`);
    // A required field that holds only spaces counts as missing. Only the first one that is
    // missing gets reported.
    const missing = definition.credFields.find(({ name, required }) => required && !body.credential[name]?.trim());
    if (missing) throw invalid(`The credentials lack "${missing.name}"`);
    // Comes before connect, so refused credentials leave no account behind.
    refuseCredentials(body.type, body.credential);
    const account = await connect(call, body);
    return { account: shownAccount(account) };
  }),

  route(
    'GET',
    '/v1/qan/prov/account/permissions',
    { query: z.object({ type: z.string() }) },
    ({ query: { type } }) => ({
      permissions: permissionsOf(type),
      policyList: policiesOf(type),
    }),
  ),

  route('POST', '/v1/qan/prov/account/permissions', { body: permissionCheck }, async call => {
    const { accountId, type, credential: typed } = call.body;
    refuseCredentials(type, typed);
    // Typed credentials are checked in any case; the stored ones only if an account is named, and
    // then it has to be the caller's own.
    if (accountId) refuseExpired(await ownAccount(call, accountId));
    const validationSupported = canValidate(type);
    return { validationSupported, permissions: permissionsOf(type, validationSupported), policyList: policiesOf(type) };
  }),

  route('GET', '/v1/qan/prov/account/:accountId', {}, async call => {
    const account = await readableAccount(call, call.params.accountId);
    // Whoever reads through a grant has no business with credentials and settings.
    if (call.accessId) {
      // The keys after the spread override those of shownAccount, so not even masked credentials
      // get through, and of ext only fromReseller is left.
      const { fromReseller } = account.data.ext ?? {};
      return {
        account: { ...shownAccount(account), credentials: {}, ext: { fromReseller }, rbacAccessId: call.accessId },
      };
    }
    return { account: shownAccount(account) };
  }),

  route('POST', '/v1/qan/prov/account/:accountId', { body: accountChange }, async call => {
    const { data, id, number } = await ownAccount(call, call.params.accountId);
    // What remains in "change" are plain fields that can be stored as they are. The others are
    // taken out because they are checked, renamed or merged first.
    const { credential: typed, cronSpec, resourceCronSpec, ext: extension, ...change } = call.body;
    if (typed) refuseCredentials(data.type, typed);
    const { database } = call.engine;
    await changeRecord(database, 'account', id, {
      ...change,
      ...(typed ? { credentials: typed } : {}),
      // Schedules keep the fields that aren't sent.
      ...(cronSpec ? { cronSpec: { ...data.cronSpec, ...cronSpec } } : {}),
      ...(resourceCronSpec ? { resourceCronSpec: { ...data.resourceCronSpec, ...resourceCronSpec } } : {}),
      ...(extension ? { ext: mergedExtension(data, extension) } : {}),
    });
    // Whether a reseller bills it decides what it costs.
    if (extension && data.type === 'GCP') await database.transaction(queries => correctCharges(queries, number));
  }),

  route('DELETE', '/v1/qan/prov/account/:accountId', {}, async call => {
    const account = await ownAccount(call, call.params.accountId);
    // Stands before the job and the transaction, so a locked account is left untouched.
    if (account.data.locked) throw conflict('The bills of this account are locked');
    const { database } = call.engine;
    await startJob(database, 'delete_account', [account.id]);
    // One transaction holds all the steps, so a failure halfway can't leave an account without its
    // charges, or charges without their account. Charges refer to the account by its number, the
    // other records by its id.
    await database.transaction(async queries => {
      await removeDependents(queries, account.id);
      await forgetAccount(queries, account.id);
      await queries.rows(sql`delete from charges where account = ${account.number}`);
      await removeRecords(queries, 'account', [account.id]);
      const { name, type } = account.data;
      // Name and type stay on record under the same id and owner after the account is gone.
      await addRecord(queries, 'formerAccount', { name, type }, { id: account.id, owner: account.owner });
    });
  }),

  route('GET', '/v1/qan/prov/account/:accountId/cred-health', {}, async call => {
    const account = await ownAccount(call, call.params.accountId);
    if (!canValidate(account.data.type)) {
      return { health: { code: 'UNSUPPORTED', message: 'This provider offers no check of credentials' } };
    }
    // An expired secret is an ordinary answer here, whereas the permission check throws for it in
    // refuseExpired.
    return {
      health: hasExpired(account)
        ? { code: 'InvalidClientSecret', message: expiredSecret }
        : { code: 'OK', message: 'The credentials work' },
    };
  }),
];

/**
 * Builds the form of an account that may leave the engine, without the fields lag, missingDays and
 * skipped. The masked credentials have to come after the spread, or the stored ones would
 * overwrite them.
 */
export function shownAccount({ id, owner, createdAt, updatedAt, data }: Stored<'account'>) {
  const { lag: _lag, missingDays: _days, skipped: _skipped, ...account } = data;
  return { id, ...account, credentials: masked(account), userId: owner, createdAt, updatedAt };
}

/** Secrets never leave the engine again; who and where the account is, does. */
function masked({ type, credentials }: AccountRecord): Record<string, string> {
  // The provider's definition decides what is secret: fields of type "password" are masked, others
  // are shown as stored. An empty password stays empty, so one can tell that it isn't set.
  const secret = new Set(providerOf(type).credFields.flatMap(field => (field.type === 'password' ? [field.name] : [])));
  return Object.fromEntries(
    Object.entries(credentials ?? {}).map(([name, value]) => [name, secret.has(name) && value ? '******' : value]),
  );
}

/**
 * Stores the account and gives it costs to show. The order matters: addRecord yields the number
 * that the sample items are filed under, the items are there before charges are posted up to
 * today, and the sync job starts last.
 */
async function connect(call: Caller, body: z.infer<typeof newAccount>): Promise<Stored<'account'>> {
  const { database, today } = await call.engine.ready();
  const { credential: credentials, ext: extension, ...rest } = body;
  const definition = providerOf(body.type);
  // Manual entries have a type of their own once they are stored.
  const type = body.type === 'Custom' ? 'CustomCloud' : body.type;
  // Only the location "china" leads to CNY; an empty or any other location gives USD.
  const currency = body.location === 'china' ? 'CNY' : 'USD';
  const id = newId('acc-');
  const account = await addRecord(
    database,
    'account',
    {
      ...rest,
      type,
      currency,
      groups: definition.groups,
      cronSpec: { enabled: true, spec: '20 6 * * *', scheduled: true },
      resourceCronSpec: { enabled: false, spec: '0 7 * * *', scheduled: false },
      credentials,
      ext: extension ?? {},
      locked: false,
      billApi: definition.billApi?.[0]?.id ?? '',
      hasResourceBill: type !== 'CustomCloud',
      isFilterSupported: type !== 'CustomCloud',
    },
    { id, owner: ownerOf(call) },
  );
  const charged = { id, type, currency, name: body.name, desc: '', region: 'global', fleets: sampleFleets(type) };
  await addAccountItems(database, account.number, charged, today);
  await postUntilToday(database, today);
  await startJob(database, 'SyncBills', [id], { invokedRole: 'system' });
  return account;
}

/** The settings' fields are saved one by one; for Azure none of the two scopes means that it is found automatically. */
function mergedExtension({ type, ext: stored }: AccountRecord, change: Record<string, unknown>): AccountRecord['ext'] {
  // For Azure, both scopes are dropped before the change is applied: a stored subscription with a
  // change of { billing_account: 'b1' } leaves only the billing account, and a change with neither
  // clears both. Other providers keep every stored field that the change doesn't name.
  const { subscription: _subscription, billing_account: _billingAccount, ...others } = stored ?? {};
  return { ...(type === 'Azure' ? others : stored), ...change };
}

/** Anything typed that contains "wrong" is refused, the way the provider would. */
function refuseCredentials(provider: string, typed: Record<string, string>): void {
  // Looks at values, not at field names, and ignores case, so "Wrong-key" is refused. An empty
  // record passes.
  if (!Object.values(typed).some(value => /wrong/i.test(value))) return;
  const providerMessage = 'The security token included in the request is invalid.';
  // The two statuses differ on purpose of use: 400 is the engine's own answer, while 403 in the
  // details is the one reported for the provider.
  throw new EngineError(`The provider refused the credentials: ${providerMessage}`, {
    status: 400,
    details: {
      provider,
      operation: 'GetCallerIdentity',
      status: 403,
      providerCode: 'InvalidClientTokenId',
      providerMessage,
      requestId: '5f1d7c0e-8a4b-4f53-9a0c-6f1f4b7c2d11',
    },
  });
}

/**
 * Does for stored credentials what refuseCredentials does for typed ones, and returns quietly as
 * long as they haven't expired.
 */
function refuseExpired(account: Stored<'account'>): void {
  if (!hasExpired(account)) return;
  throw new EngineError(`The provider refused the stored credentials: ${expiredSecret}`, {
    status: 400,
    details: {
      provider: account.data.type,
      operation: 'GetToken',
      status: 401,
      providerCode: 'invalid_client',
      providerMessage: expiredSecret,
      requestId: '0f6f2f0a-51c5-4f0e-b7c7-3a5f1c2e9b00',
    },
  });
}
