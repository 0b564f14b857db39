import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { distinctNames } from '#common/distinctNames.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Today } from './Today.tsx';
import { Welcome } from './Welcome.tsx';

export function HomePage() {
  const { t } = useTranslation('home');
  const title = t('nav:home');
  useTabMeta({ title, kind: title, fields: [] });
  useShellBreadcrumb([title]);
  const accounts = useOwnAccounts();
  const list = accounts.data?.data?.accountList;
  const byId = useMemo(() => {
    const names = distinctNames(list ?? []);
    return new Map((list ?? []).map(({ id, type }) => [id, { name: names.get(id)!, type }] as const));
  }, [list]);
  return (
    <div className="@container">
      {accounts.cause ? (
        <QueryErrorState error={accounts.cause} onRetry={accounts.refresh} />
      ) : accounts.loading ? (
        <LoadingState label={t('loading')} />
      ) : byId.size === 0 ? (
        <Welcome />
      ) : (
        <Today accounts={byId} />
      )}
    </div>
  );
}
