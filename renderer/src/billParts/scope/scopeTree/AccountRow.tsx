/*
 * Draws one account as a link row of the scope tree, with its provider's logo; an account without
 * a name shows its id.
 */
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeTreeItem } from './ScopeTreeItem.tsx';

export interface AccountRowProps {
  id: string;
  name: string;
  /** Provider type. */
  type: string;
  to: string;
}

export function AccountRow({ id, name, type, to }: AccountRowProps) {
  return (
    <ScopeTreeItem to={to} title={id}>
      <ProviderLogo type={type} size="xs" />
      <span className="truncate">{name || id}</span>
    </ScopeTreeItem>
  );
}
