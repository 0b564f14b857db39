import type { ChargeType } from '../days/anomalyRange.ts';

/** By which the group is kept that a column of an account's anomalies shows. */
export const keptGroup = (accountId: string, chargeType: ChargeType) => `${chargeType} anomalies of ${accountId}`;
