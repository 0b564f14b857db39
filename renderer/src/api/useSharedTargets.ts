import { qk } from './queryKeys.ts';
import { SharingService } from './SharingService.ts';
import { type AsyncDataOptions, useAsyncData } from './useAsyncData.ts';

/** What other users have shared with this one. */
export const useSharedTargets = (options: Pick<AsyncDataOptions, 'enabled' | 'pollMs'> = {}) =>
  useAsyncData(() => SharingService.listSharedTargets(), [], { ...options, name: qk.sharing.targets() });
