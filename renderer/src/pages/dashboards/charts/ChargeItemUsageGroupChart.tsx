import { useTranslation } from 'react-i18next';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { serviceUsage } from '../data/loadPanelModel.ts';
import { usageItems } from '../data/usageModel.ts';
import { isComplete } from '../panelDataSource.ts';
import type { PanelChartProps } from './ChartRender.tsx';
import { Hint } from './Hint.tsx';
import { PanelFailure } from './PanelFailure.tsx';
import { UsageItemCard } from './UsageItemCard.tsx';

/** How much of each charge item of a service was used. */
export function ChargeItemUsageGroupChart({
  panel: { dataSource },
  granularity,
  from,
  to,
  toCurrency,
}: PanelChartProps) {
  const { t } = useTranslation('bills');
  const complete = isComplete(dataSource);
  const { data, loading, cause, refresh } = useAsyncData(
    async () => {
      const range = { granularity, from, to, toCurrency };
      return usageItems(await serviceUsage(dataSource, range), dataSource.serviceName ?? '');
    },
    [dataSource, granularity, from, to, toCurrency],
    { enabled: complete },
  );
  if (!complete) return <Hint text={t('dashboard.panel.noAccount')} />;
  if (loading) return <Hint busy text={t('loading')} />;
  if (cause !== null)
    return <PanelFailure text={t('dashboard:dashboard.panel.loadError')} cause={cause} onRetry={refresh} />;
  const rows = data?.[0]?.rows;
  if (!rows) return <Hint text={t('dashboard.panel.noData')} />;
  return (
    <div className="@container flex h-full min-h-0 flex-col">
      <ul className="grid min-h-0 flex-1 auto-rows-[8rem] grid-cols-1 gap-2 overflow-y-auto @min-[420px]:grid-cols-2">
        {data.map((item, place) => (
          <UsageItemCard key={item.name} item={item} place={place} />
        ))}
      </ul>
      <p className="tnum shrink-0 text-center text-[11px] leading-4 text-muted-foreground">
        {`${rows[0]?.timestamp} ~ ${rows.at(-1)?.timestamp}`}
      </p>
    </div>
  );
}
