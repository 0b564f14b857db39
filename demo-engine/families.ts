import { accountBills } from './families/accountBills.ts';
import { accounts } from './families/accounts.ts';
import { browserSignIn } from './families/browserSignIn.ts';
import { session } from './families/session.ts';
import type { Route } from './router.ts';

/** Every family of calls: a file in families/ and its line here. */
export const families: Route[] = [...session, ...browserSignIn, ...accounts, ...accountBills];
