import type { UBill } from './billRecords.ts';

/** The cost centres right below a bill's own. The engine may list that one and the root among them. */
export const childUnits = (bill: UBill): UBill[] =>
  (bill.children ?? []).filter(
    ({ id, shortName, fullName }) => id !== bill.id && shortName !== '/' && fullName !== '/',
  );
