import type { Budget } from '#page/api/BudgetService.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useUnitList } from '#page/api/useUnitList.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';

/** Whose spending a budget is about. */
export function TargetTypeDisplay({ budget }: { budget: Budget }) {
  const { targetId, attributes } = budget;
  // Other clients may write it in other letters.
  const type = String(budget.targetType).toLowerCase();
  const accounts = useOwnAccounts().data?.data?.accountList;
  const unitName = useUnitName(type === 'unit' ? (attributes.domainId ?? '') : '', targetId);
  if (type !== 'account' && type !== 'unit') return <Badge variant="outline">{type.toUpperCase()}</Badge>;
  const isAccount = type === 'account';
  // The budget keeps the name that its target had when it was chosen.
  const known = isAccount ? accounts?.find(({ id }) => id === targetId)?.name : unitName;
  const given = known || attributes.displayName || targetId;
  // What counts a part of a bill isn't taken for the whole of it.
  const part = filterTexts({ filterDimensions: attributes.dimensions ?? [], filterTags: attributes.tags });
  const name = isAccount ? given : given.replace(/\/+$/, '') || attributes.domainName || targetId;
  return (
    <Identity
      mark={isAccount ? <ProviderLogo type={attributes.accountType ?? 'Custom'} /> : <ScopeAvatar name={name} />}
      name={name}
      id={[targetId, ...part].join(' · ')}
      className="font-normal"
    />
  );
}

/** What an organisation, or a cost centre with its path, is called now; undefined while nobody knows. */
function useUnitName(domainId: string, unitId: string): string | undefined {
  const domain = useOwnDomains(domainId !== '').data?.find(({ id }) => id === domainId);
  const units = useUnitList(domainId, domain !== undefined && unitId !== '').data?.data?.list;
  const path = unitId === '' ? '' : units?.find(({ id }) => id === unitId)?.name;
  return domain && path !== undefined ? domain.name + path : undefined;
}
