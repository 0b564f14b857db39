import type { Stored } from '../records.ts';
import { sampleSecret } from '../sample/accounts.ts';

/** Its credentials have expired, so that its last sync failed and the next ones leave it out. */
export const expiredAccount = 'acc-azure-office';

export const expiredSecret = 'AADSTS7000222: The provided client secret keys for the app are expired.';

/** A sync whose credentials the provider refuses ends in its first step. */
export const refusedSync = { error: expiredSecret, seconds: 2, steps: ['Check credentials'] };

/** Until somebody enters new ones. */
export const hasExpired = ({ id, data }: Stored<'account'>): boolean =>
  id === expiredAccount && data.credentials?.['password'] === sampleSecret;
