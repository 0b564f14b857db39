import { accountBillCalls } from './accountBillCalls.ts';
import { billFileCalls } from './billFileCalls.ts';
import { organisationCalls } from './organisationCalls.ts';

/** Everything that the engine offers on bills. Ids come first, then the request, the access id, the signal. */
export const BillsService = {
  ...accountBillCalls,
  ...organisationCalls,
  ...billFileCalls,
};
