import { BillsService } from '../api/BillsService.ts';
import { qk } from '../api/queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The user's own organisations. */
export const useOwnDomains = () => useAsyncData(() => BillsService.listDomains(), [], { queryKey: qk.domains.list() });
