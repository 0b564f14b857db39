import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { providerHas, providersWith } from '#common/providerFeatures.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { SearchField } from '#page/components/pickerParts.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { providerName } from '#page/config/providers.ts';
import { AccountSyncCard } from './AccountSyncCard.tsx';

/** When the resources of each account are read anew. */
export function ResourceSyncSettings() {
  const { t } = useTranslation('resource');
  const [search, setSearch] = useState('');
  const { data, loading, cause, refresh } = useOwnAccounts();
  const accounts = (data?.data?.accountList ?? []).filter(({ type }) => providerHas('inventory', type));
  const wanted = normalizeSearchQuery(search);
  const matching = accounts.filter(({ id, name }) => [id, name].some(text => text.toLowerCase().includes(wanted)));

  const body = () => {
    if (loading) return [1, 2, 3].map(card => <Skeleton key={card} className="h-[62px] rounded-card" />);
    if (!data) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (matching.length === 0) {
      return (
        <p className="py-8 text-center text-muted-foreground">
          {t(accounts.length ? 'syncSettings.noMatch' : 'syncSettings.noAccounts')}
        </p>
      );
    }
    return matching.map(account => <AccountSyncCard key={account.id} account={account} />);
  };
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2 text-caption text-muted-foreground">
        {t('syncSettings.supported')}
        {[...providersWith('inventory')].map(type => (
          <span
            key={type}
            className="inline-flex h-7 items-center gap-1.5 rounded-full border border-border pr-2.5 pl-1 text-foreground"
          >
            <ProviderLogo type={type} size="xs" />
            {providerName(type)}
          </span>
        ))}
      </div>
      {accounts.length > 0 && (
        <div className="rounded-control border border-border">
          <SearchField
            value={search}
            placeholder={t('syncSettings.search')}
            onChange={event => setSearch(event.target.value)}
          />
        </div>
      )}
      {body()}
    </div>
  );
}
