import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The user's own organisations. */
export const useOwnDomains = (enabled = true) =>
  useAsyncData(() => BillsService.listDomains(), [], { name: qk.domains.list(), enabled });
