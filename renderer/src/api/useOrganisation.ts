import { useGrant } from './GrantContext.tsx';
import { useLastName } from './useLastName.ts';
import { useOwnDomains } from './useOwnDomains.ts';
import { useRulesets } from './useRulesets.ts';

/** An organisation's name, and the ruleset by which its bills are allocated: its first. */
export function useOrganisation(domainId: string) {
  const { rbacAccessId } = useGrant();
  const domains = useOwnDomains(!rbacAccessId);
  const rulesets = useRulesets(domainId, rbacAccessId);
  const ruleset = rulesets.data?.data?.list?.[0];
  const name = domains.data?.find(({ id }) => id === domainId)?.name || rulesets.data?.data?.domainName;
  return {
    domainName: useLastName(domainId, name) || domainId,
    rulesets,
    rulesetId: ruleset?.id ?? '',
    rulesetName: ruleset?.name ?? '',
  };
}
