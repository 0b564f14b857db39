import { read } from './engineCalls.ts';
import type { SharedTargetList } from './SharingService.ts';

/** What reports and subscriptions can point to; cached apart from the sharing pages' own list. */
export const SharedService = {
  listSharedTargets: () => read<SharedTargetList>('/v1/qan/shared/targets'),
};
