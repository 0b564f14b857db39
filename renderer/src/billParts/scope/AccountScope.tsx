/*
 * Renders the scope switcher button for one account, with its provider's logo, its name and its
 * id. An account without a name shows its id in both places.
 */
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';

interface AccountScopeProps {
  /**
   * `ext` may be absent; the reseller badge appears only where its `fromReseller` is set.
   */
  account: Pick<ProvAccount, 'id' | 'name' | 'type' | 'ext'>;
  slim?: boolean;
}

/** Names the account in a toolbar and opens the other scopes. */
export function AccountScope({ account, slim = false }: AccountScopeProps) {
  const { t } = useTranslation('bills');
  return (
    <ScopeSwitcherButton
      slim={slim}
      className="w-full"
      logo={<ProviderLogo type={account.type} />}
      name={account.name || account.id}
      subtitle={account.id}
      badges={account.ext?.fromReseller && <Badge variant="secondary">{t('reseller.badge')}</Badge>}
    />
  );
}
