/*
 * Shows the account or unit a budget is set on by mark, name and id; another type becomes a badge
 * with the type in capitals.
 */
import type { Budget } from '#page/api/BudgetService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';

/** Whose spending a budget is about. */
export function TargetTypeDisplay({ budget }: { budget: Budget }) {
  const { targetId, attributes } = budget;
  // Other clients may write it in other letters.
  const type = String(budget.targetType).toLowerCase();
  if (type !== 'account' && type !== 'unit') return <Badge variant="outline">{type.toUpperCase()}</Badge>;
  const isAccount = type === 'account';
  const given = attributes.displayName || targetId;
  // Trailing slashes are cut from a unit's name, so "Shop/" shows as "Shop". A name of slashes
  // alone leaves nothing and falls back to the domain's name, then to the id.
  const name = isAccount ? given : given.replace(/\/+$/, '') || attributes.domainName || targetId;
  return (
    <Identity
      mark={isAccount ? <ProviderLogo type={attributes.accountType ?? 'Custom'} /> : <ScopeAvatar name={name} />}
      name={name}
      id={targetId}
      className="font-normal"
    />
  );
}
