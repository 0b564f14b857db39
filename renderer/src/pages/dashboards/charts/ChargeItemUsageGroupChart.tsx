import { useTranslation } from 'react-i18next';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { ChartSpan } from '#page/components/charts/ChartSpan.ts';
import { loadUsageItems } from '../data/loadPanelModel.ts';
import { wholeEnd } from '../dashboardPeriod.ts';
import { isComplete } from '../panelDataSource.ts';
import type { PanelChartProps } from './ChartRender.tsx';
import { Hint } from './Hint.tsx';
import { LackingBills } from './LackingBills.tsx';
import { Noted } from './Noted.tsx';
import { PanelFailure } from './PanelFailure.tsx';
import { UsageItemCard } from './UsageItemCard.tsx';
import { useMonthlyOnlyHint } from './useMonthlyOnlyHint.ts';

/** How much of each charge item of a service was used. */
export function ChargeItemUsageGroupChart({ panel: { dataSource }, providerType, ...range }: PanelChartProps) {
  const { t } = useTranslation('bills');
  const complete = isComplete(dataSource);
  const monthlyOnly = useMonthlyOnlyHint(providerType, range);
  const { data, loading, cause, refresh } = useAsyncData(() => loadUsageItems(dataSource, range), [dataSource, range], {
    enabled: complete,
  });
  if (!complete) return <Hint text={t('dashboard.panel.noAccount')} />;
  if (loading) return <Hint busy text={t('loading')} />;
  if (cause !== null)
    return <PanelFailure text={t('dashboard:dashboard.panel.loadError')} cause={cause} onRetry={refresh} />;
  const rows = data?.[0]?.rows;
  if (!rows) {
    return (
      <Noted
        chart={<Hint text={monthlyOnly ?? t('dashboard.panel.noData')} />}
        note={<LackingBills source={dataSource} range={range} />}
      />
    );
  }
  return (
    <div className="@container flex h-full min-h-0 flex-col">
      <ul className="grid min-h-0 flex-1 auto-rows-[8rem] grid-cols-1 gap-2 overflow-y-auto @min-[420px]:grid-cols-2">
        <ChartSpan value={{ from: range.from, to: wholeEnd(range) }}>
          {data.map((item, place) => (
            <UsageItemCard key={item.name} item={item} place={place} />
          ))}
        </ChartSpan>
      </ul>
      <p className="tnum shrink-0 text-center text-[11px] leading-4 text-muted-foreground">
        {`${rows[0]?.timestamp} ~ ${rows.at(-1)?.timestamp}`}
      </p>
      {/* Of days the last that is billed stands beside each figure. */}
      {range.granularity === 'monthly' && <LackingBills source={dataSource} range={range} />}
    </div>
  );
}
