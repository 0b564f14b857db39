import { useTranslation } from 'react-i18next';
import { useChannels } from '#page/api/useChannels.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { SubscriptionOverview } from './SubscriptionOverview.tsx';

/** Every report that is sent on a schedule, whichever channel gets it. */
export function CostReportsPage() {
  const { t } = useTranslation('notification');
  const kind = t('costReportsTitle');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([t('nav:sectionCost'), t('nav:costReports')]);
  const { channels, known, loading, cause, refresh } = useChannels();
  if (loading) return <LoadingState variant="table" />;
  // As if there were no channel, the user would make them all a second time.
  if (!known) return <QueryErrorState error={cause} onRetry={refresh} />;
  return <SubscriptionOverview channels={channels} />;
}
