/*
 * Links to one account from the scope tree, provider logo first; the id is the tooltip and stands
 * in for an empty name.
 */
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeTreeItem } from './ScopeTreeItem.tsx';

export interface AccountTreeLinkProps {
  id: string;
  name: string;
  /** Provider type. */
  type: string;
  to: string;
}

export function AccountTreeLink({ id, name, type, to }: AccountTreeLinkProps) {
  return (
    <ScopeTreeItem to={to} title={id}>
      <ProviderLogo type={type} size="xs" />
      <span className="truncate">{name || id}</span>
    </ScopeTreeItem>
  );
}
