import { AccountService } from '#page/api/AccountService.ts';

/** The provider definitions for connecting an account: read once, and shared by the picker and the forms. */
export const PROV_TYPES_QUERY = {
  queryKey: ['listProvTypes'],
  queryFn: () => AccountService.listProvTypes(),
  staleTime: Infinity,
};
