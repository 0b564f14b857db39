import { qk } from '#page/api/queryKeys.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

/** The people with whom the user shares, each with their grants. */
export const useRecipients = () =>
  useAsyncData(async () => (await SharingService.listRbacUsers()).data?.rbacUsers ?? [], [], {
    name: qk.sharing.rbacUsers(),
  });
