import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ExchangeService } from '#page/api/ExchangeService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { ExchangeDesc } from './ExchangeDesc.tsx';
import { ExchangeLineChart } from './ExchangeLineChart.tsx';
import { ExchangeTable } from './ExchangeTable.tsx';

/** What other currencies are worth, and what they were. */
export function ExchangePage() {
  const { t } = useTranslation('pages');
  const title = t('nav:exchange');
  useTabMeta({ title, kind: title, fields: [] });
  useShellBreadcrumb([t('nav:sectionData'), title]);
  const toast = useToast();
  const [focused, setFocused] = useState<string>();
  const read = useAsyncData(() => ExchangeService.listExchange(), [], { name: qk.exchange.list() });
  const set = read.data?.data?.dataPlane?.exchangeSet;
  const history = read.data?.data?.chartPlane?.history ?? [];

  if (read.loading) return <LoadingState variant="table" label={t('exchange.loading')} />;
  if (read.cause && !read.data) return <QueryErrorState error={read.cause} onRetry={read.refresh} />;
  if (!set) return <StatePanel title={t('exchange.noData')} />;
  const refresh = async () => {
    if (await read.refresh()) toast.success(t('exchange.refreshSuccess'));
    else toast.error(t('exchange.refreshFailed'));
  };
  return (
    <div className="@container flex flex-col gap-3">
      <div className="grid gap-3 *:min-w-0 @min-[900px]:grid-cols-[1fr_3fr]">
        <ExchangeDesc baseCode={set.baseCode} />
        <section className="rounded-card border border-border bg-card p-4">
          <h2 className="mb-2 text-title font-semibold">{t('exchange.history')}</h2>
          <ExchangeLineChart metrics={history} focus={focused} />
        </section>
      </div>
      <ExchangeTable
        set={set}
        refreshing={read.refreshing}
        focused={focused}
        onFocus={setFocused}
        onRefresh={() => void refresh()}
      />
    </div>
  );
}
