import { pathTo } from '#common/pathTo.ts';
import type { List, TimePeriod } from '#common/billRecords.ts';
import { filled, put, read, remove, write } from './engineCalls.ts';

/** For how long a reseller sells at which price. */
export interface ResellerPeriod {
  id: string;
  accountId: string;
  desc?: string;
  /** Only enabled periods price months. */
  enabled: boolean;
  /** The first and the last day. */
  duration: TimePeriod;
  /** Multiplies the list price: 0.95 takes 5 % off. */
  factor: number;
}

type ResellerPeriodFields = Pick<ResellerPeriod, 'duration' | 'factor'> & { desc: string };

const periods = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}/reseller`;

export const ResellerService = {
  /** The first one that covers a month prices it. */
  listResellers: (accountId: string) =>
    filled(read<{ resellerList?: List<ResellerPeriod> }>(periods(accountId)), { resellerList: [{ factor: 0 }] }),
  addReseller: (accountId: string, req: ResellerPeriodFields & { enabled: boolean }) => put(periods(accountId), req),
  updateReseller: (accountId: string, req: ResellerPeriodFields & { id: string }) => write(periods(accountId), req),
  getReseller: (accountId: string, resellerId: string) => read(pathTo`${periods(accountId)}/${resellerId}`),
  removeReseller: (accountId: string, resellerId: string) => remove(pathTo`${periods(accountId)}/${resellerId}`),
  enableReseller: (accountId: string, resellerId: string) => write(pathTo`${periods(accountId)}/${resellerId}/enable`),
  disableReseller: (accountId: string, resellerId: string) =>
    write(pathTo`${periods(accountId)}/${resellerId}/disable`),
};
