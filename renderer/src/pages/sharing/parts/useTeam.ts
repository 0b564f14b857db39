import { qk } from '#page/api/queryKeys.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

/** One team with its members and grants; nothing is read without an id. */
export const useTeam = (rbacTeamId: string) =>
  useAsyncData(async () => (await SharingService.getRbacTeam(rbacTeamId)).data?.rbacTeam ?? null, [rbacTeamId], {
    name: qk.sharing.team(),
    enabled: rbacTeamId !== '',
  });
