import { useBillDims } from '#page/api/useBillDims.ts';

/** The services that an account used from one day to another. */
export function useServices(accountId: string, start: string, end: string) {
  const { data, ...read } = useBillDims(accountId, { timePeriod: { start, end } });
  return { ...read, services: data?.find(({ groupBy }) => groupBy === 'service')?.groups ?? [] };
}
