import { queryClient } from '#page/api/queryClient.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { type VTagMappingGroup, VtService } from '#page/api/VtService.ts';

const POLL_MS = 2000;

/** An account's groups of a key, or of one of its values, as the engine has them at this moment. */
export async function readAccountGroups(keyId: string, accountId: string, valId = ''): Promise<VTagMappingGroup[]> {
  const { data } = requireQuerySuccess(await VtService.listVTagMappingGroups({ accountId, keyId, valId }));
  return data?.list ?? [];
}

/** The value of each unit that stands in a group. */
export const valuesIn = (groups: readonly VTagMappingGroup[]) =>
  new Map(groups.flatMap(({ mrns, valId }) => (mrns ?? []).map(mrn => [mrn, valId] as const)));

/** Reads anew which values there are and what has them. What had begun before may tell of the time before a change. */
export const rereadValues = () =>
  Promise.all([['vt'], ['vtRes']].map(queryKey => queryClient.invalidateQueries({ queryKey })));

/**
 * Which accounts have which values of a key. With an account they are read again and again while its bills are being
 * rewritten.
 */
export function useVTagGroups(keyId: string, watchedAccount = '') {
  const read = useRead({
    queryKey: qk.vt.groups(keyId),
    queryFn: async () => ({ groups: await readAccountGroups(keyId, ''), readAt: Date.now() }),
    refetchInterval: ({ state }) =>
      state.data?.groups.some(({ accountId, status }) => accountId === watchedAccount && status === 'Updating')
        ? POLL_MS
        : false,
  });
  return { ...read, groups: read.data?.groups, readAt: read.data?.readAt ?? 0 };
}
