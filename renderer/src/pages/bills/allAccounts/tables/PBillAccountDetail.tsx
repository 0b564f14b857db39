import { useTranslation } from 'react-i18next';
import type { Granularity } from '#common/billRecords.ts';
import { DetailPanelTabs } from '#page/components/DetailPanelTabs.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { useAccountDetailTabs } from './useAccountDetailTabs.tsx';

interface PBillAccountDetailProps {
  accountId: string;
  period: string;
  granularity: Granularity;
  currency: string;
}

/** One account's whole bill. */
export function PBillAccountDetail(props: PBillAccountDetailProps) {
  const { t } = useTranslation('bills');
  const { tabs, known, loading, cause, retry } = useAccountDetailTabs(props);
  if (loading) return <LoadingState variant="section" label={t('loading')} />;
  if (cause) return <QueryErrorState error={cause} onRetry={retry} />;
  if (!known) return <p className="text-muted-foreground">{t('pbill.noGroupDetail')}</p>;
  return <DetailPanelTabs tabs={tabs} />;
}
