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

/**
 * Which accounts have which values of a key. With an account they are read again and again while its bills are being
 * rewritten.
 */
export function useVTagGroups(keyId: string, watchedAccount = '') {
  const read = useRead({
    queryKey: qk.vt.groups(keyId),
    queryFn: async () => {
      const groups = await readAccountGroups(keyId, '');
      // What has a value that a colleague has made since would pass for unassigned.
      void queryClient.invalidateQueries({ queryKey: qk.vt.list() }, { cancelRefetch: false });
      return { groups, readAt: Date.now() };
    },
    refetchInterval: ({ state }) =>
      state.data?.groups.some(({ accountId, status }) => accountId === watchedAccount && status === 'Updating')
        ? POLL_MS
        : false,
  });
  return { ...read, groups: read.data?.groups, readAt: read.data?.readAt ?? 0 };
}
