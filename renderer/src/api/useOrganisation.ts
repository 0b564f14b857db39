import { BillsService } from './BillsService.ts';
import { useGrant } from './GrantContext.tsx';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** An organisation's name, and the ruleset by which its bills are allocated: its first. */
export function useOrganisation(domainId: string) {
  const { rbacAccessId } = useGrant();
  const domains = useAsyncData(() => BillsService.listDomains(), [], {
    enabled: !rbacAccessId,
    queryKey: qk.domains.list(),
  });
  const rulesets = useAsyncData(() => BillsService.listRuleset(domainId, rbacAccessId), [domainId, rbacAccessId], {
    enabled: domainId !== '',
    queryKey: [...qk.rulesets.list(domainId), rbacAccessId ?? ''],
  });
  const ruleset = rulesets.data?.data?.list?.[0];
  return {
    domainName: domains.data?.find(({ id }) => id === domainId)?.name || rulesets.data?.data?.domainName || domainId,
    rulesets,
    rulesetId: ruleset?.id ?? '',
    rulesetName: ruleset?.name ?? '',
  };
}
