import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The rulesets of an organisation, none for ""; of a shared one under the access id of its grant. */
export const useRulesets = (domainId: string, grant?: string) =>
  useAsyncData(() => BillsService.listRuleset(domainId, grant), [domainId, grant], {
    enabled: domainId !== '',
    name: qk.rulesets.list(),
  });
