/*
 * Answers which providers an account can be connected to and which accounts the caller has, as a
 * list or one by one. Both account routes send the stored record through shownAccount, which stars
 * out secret credentials before anything is returned.
 */
import { ownAccounts, readableAccount } from '../access.ts';
import type { Stored } from '../records.ts';
import { route, type Route } from '../router.ts';
import { providerDefinitions } from '../providers.ts';

/** Cloud accounts and the providers that they can be connected to. */
export const accounts: Route[] = [
  route('GET', '/v1/qan/prov/types', {}, () => ({ defList: providerDefinitions })),

  route('GET', '/v1/qan/prov/account', {}, async call => ({
    accountList: (await ownAccounts(call)).map(shownAccount),
  })),

  route('GET', '/v1/qan/prov/account/:accountId', {}, async call => {
    const account = await readableAccount(call, call.params.accountId);
    // Whoever reads through a grant has no business with the credentials.
    const shown = call.accessId
      ? { ...shownAccount(account), credentials: {}, rbacAccessId: call.accessId }
      : shownAccount(account);
    return { account: shown };
  }),
];

export function shownAccount({ id, owner, createdAt, updatedAt, data }: Stored<'account'>) {
  // `lag` is held back from the answer. The masked credentials have to come after the spread, or
  // the stored ones would take their place.
  const { lag: _lag, ...account } = data;
  return { id, ...account, credentials: masked(account.credentials ?? {}), userId: owner, createdAt, updatedAt };
}

/**
 * `key` counts only as a whole name: accessKeyId stays readable, while apiToken is masked.
 */
const secrets = /secret|password|token|^key$|adminKey|keyPassword/i;

function masked(credentials: Record<string, string>): Record<string, string> {
  // An empty value stays empty, so that it doesn't look as if something were entered.
  return Object.fromEntries(
    Object.entries(credentials).map(([name, value]) => [name, secrets.test(name) && value ? '******' : value]),
  );
}
