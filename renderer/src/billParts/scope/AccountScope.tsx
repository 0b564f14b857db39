import type { ProvAccount } from '#common/accountRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';

interface AccountScopeProps {
  account: Pick<ProvAccount, 'id' | 'name' | 'type' | 'ext'>;
  slim?: boolean;
}

/** Names the account in a toolbar and opens the other scopes. */
export function AccountScope({ account, slim = false }: AccountScopeProps) {
  return (
    <ScopeSwitcherButton
      slim={slim}
      className="w-full"
      logo={<ProviderLogo type={account.type} />}
      name={account.name || account.id}
      subtitle={account.id}
      reseller={Boolean(account.ext?.fromReseller)}
    />
  );
}
