import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { type VTagMappingGroup, VtService } from '#page/api/VtService.ts';

/** Which accounts have which values of a key. */
export function useVTagGroups(keyId: string) {
  const read = useAsyncData(() => VtService.listVTagMappingGroups({ accountId: '', keyId, valId: '' }), [keyId], {
    queryKey: qk.vt.groups(keyId),
  });
  const groups: VTagMappingGroup[] | undefined = read.data ? (read.data.data?.list ?? []) : undefined;
  return { ...read, groups };
}
