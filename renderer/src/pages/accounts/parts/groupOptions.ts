import type { ProviderDef } from '#common/accountRecords.ts';
import { isGrouping } from '#common/billFilters.ts';

/** What an account's bills can be grouped by at first. Tags are no grouping by themselves: only one of their keys is. */
export const groupOptions = ({ groups }: Pick<ProviderDef, 'groups'>): string[] => (groups ?? []).filter(isGrouping);
