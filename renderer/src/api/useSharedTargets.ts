import { qk } from './queryKeys.ts';
import { SharingService } from './SharingService.ts';
import { useAsyncData } from './useAsyncData.ts';

/** What other users have shared with this one. */
export const useSharedTargets = ({ enabled = true } = {}) =>
  useAsyncData(() => SharingService.listSharedTargets(), [], { name: qk.sharing.targets(), enabled });
