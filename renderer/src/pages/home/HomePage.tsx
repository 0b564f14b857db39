import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { AccountService } from '#page/api/AccountService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { useQuery } from '@tanstack/react-query';
import { Today } from './Today.tsx';
import { Welcome } from './Welcome.tsx';

export function HomePage() {
  const { t } = useTranslation('home');
  const title = t('nav:home');
  useTabMeta({ title, kind: title, fields: [] });
  useShellBreadcrumb([title]);
  const accounts = useQuery({ queryKey: qk.accounts.list(), queryFn: () => AccountService.listProvAccounts() });
  const list = accounts.data?.data?.accountList;
  const byId = useMemo(
    () => new Map((list ?? []).map(({ id, name, type }) => [id, { name: name || id, type }] as const)),
    [list],
  );
  return (
    <div className="@container">
      {accounts.isError ? (
        <QueryErrorState error={accounts.error} onRetry={() => accounts.refetch()} />
      ) : accounts.isPending ? (
        <LoadingState label={t('loading')} />
      ) : byId.size === 0 ? (
        <Welcome />
      ) : (
        <Today accounts={byId} />
      )}
    </div>
  );
}
