import { RefreshCw, ShieldCheck } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { AccountPermissionTable } from '../parts/AccountPermissionTable.tsx';
import { Section } from '../parts/Section.tsx';

/** Asks the provider what the stored credentials may do. */
export function PermissionCheckSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const { id, type, location = '' } = account;
  // Without credentials of its own the request tests the stored ones.
  const { data, error, loading, refreshing, refresh } = useRead({
    queryKey: ['accounts', 'permissionCheck', id, type, location],
    queryFn: async () =>
      requireQuerySuccess(
        await AccountService.checkAccountPermissions({ accountId: id, type, location, credential: {} }),
      ),
    // The provider is asked when the section opens and when the user asks again, not after every write.
    staleTime: 'static',
    gcTime: 0,
  });
  const answer = data?.data;

  const checkAgain = async () => {
    if (await refresh()) toast.success(t('sync:refreshed'));
  };
  return (
    <Section
      title={t('keySection.permissionsTitle')}
      icon={ShieldCheck}
      action={
        <Button variant="ghost" size="sm" disabled={loading || refreshing} onClick={() => void checkAgain()}>
          <RefreshCw aria-hidden className={cn((loading || refreshing) && 'motion-safe:animate-spin')} />
          {t('common:action.refresh')}
        </Button>
      }
    >
      <p className="text-muted-foreground">{t('keySection.permissionsSubtitle')}</p>
      {error && <FailureText>{error}</FailureText>}
      {error && !data ? null : !loading && !answer?.validationSupported ? (
        <p className="text-muted-foreground">{t('keySection.unsupported')}</p>
      ) : (
        <AccountPermissionTable
          permissions={answer?.permissions ?? []}
          policyList={answer?.policyList ?? []}
          loading={loading}
          showEnabled
        />
      )}
    </Section>
  );
}
