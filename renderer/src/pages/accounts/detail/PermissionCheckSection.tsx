import { RefreshCw, ShieldCheck } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useToast } from '#page/components/useToast.tsx';
import { AccountPermissionTable } from '../parts/AccountPermissionTable.tsx';
import { Section } from '../parts/Section.tsx';

/** Asks the provider what the stored credentials may do. */
export function PermissionCheckSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const { id, type, location = '' } = account;
  // Without credentials of its own the request tests the stored ones.
  const check = () => AccountService.checkAccountPermissions({ accountId: id, type, location, credential: {} });
  const { data, error, loading, refreshing, refresh } = useAsyncData(check, [id, type, location]);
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
      {error ? (
        <FailureText>{error}</FailureText>
      ) : !loading && !answer?.validationSupported ? (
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
