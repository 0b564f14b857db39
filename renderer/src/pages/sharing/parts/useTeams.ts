import { qk } from '#page/api/queryKeys.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

/** The teams with which the user shares. */
export const useTeams = () =>
  useAsyncData(async () => (await SharingService.listRbacTeams()).data?.rbacTeamSummaries ?? [], [], {
    name: qk.sharing.teams(),
  });
