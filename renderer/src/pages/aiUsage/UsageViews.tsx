import { Activity, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { RefreshFailure } from '#page/billParts/cards/RefreshFailure.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';

interface UsageViewsProps {
  read: AsyncData<unknown>;
  children: ReactNode;
}

/** The views of what was read. What they were turned to outlives the step to another period. */
export function UsageViews({ read, children }: UsageViewsProps) {
  const { t } = useTranslation('bills');
  const { loading, data, cause, error, refresh } = read;
  const hasFailed = cause !== null && !data;
  return (
    <>
      {loading && <LoadingState label={t('loading')} />}
      {hasFailed ? (
        <QueryErrorState error={cause} onRetry={refresh} />
      ) : (
        <RefreshFailure error={error} onRetry={refresh} />
      )}
      <Activity mode={loading || hasFailed ? 'hidden' : 'visible'}>
        <div className="flex flex-col gap-3">{children}</div>
      </Activity>
    </>
  );
}
