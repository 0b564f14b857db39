import { ListFilter } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';
import { useSharedPart } from './sharedPart.ts';

interface AccountScopeProps {
  account: Pick<ProvAccount, 'id' | 'name' | 'type' | 'ext'>;
  slim?: boolean;
}

/** Names the account in a toolbar and opens the other scopes. What is shared in part doesn't pass for all of it. */
export function AccountScope({ account, slim = false }: AccountScopeProps) {
  const { t } = useTranslation('bills');
  const part = useSharedPart();
  return (
    <ScopeSwitcherButton
      slim={slim}
      className="w-full"
      logo={<ProviderLogo type={account.type} />}
      name={account.name || account.id}
      subtitle={account.id}
      badges={
        <>
          {account.ext?.fromReseller && <Badge variant="secondary">{t('reseller.badge')}</Badge>}
          {part.length > 0 && (
            <Badge variant="info" title={part.join(' · ')}>
              {slim ? <ListFilter aria-label={t('sharing:scoped')} /> : t('sharing:scoped')}
            </Badge>
          )}
        </>
      }
    />
  );
}
