import { useTranslation } from 'react-i18next';
import type { BillIncludes, Metric } from '#common/billRecords.ts';
import { segments } from '#common/segments.ts';
import type { SankeyGraph as BillSankey } from '../../api/accountBillCalls.ts';
import { BillsService } from '../../api/BillsService.ts';
import { useGrant } from '../../api/GrantContext.tsx';
import { requireQuerySuccess } from '../../api/requireQuerySuccess.ts';
import { useRead } from '../../api/useRead.ts';
import { LoadingState } from '../LoadingState.tsx';
import { QueryErrorState } from '../QueryErrorState.tsx';
import { mergeSankeyCharts } from './mergeSankeyCharts.ts';
import { SankeyView } from './SankeyView.tsx';

interface AccountSankeyChartProps {
  metric?: Metric;
  accountId: string;
  /** Both are days or months. */
  start: string;
  end: string;
  groupBy: string;
  currency: string;
  billIncludes: BillIncludes;
  enabled?: boolean;
}

/** How an account's cost flows through the stages of its bill. */
export function AccountSankeyChart({
  metric = 'payment',
  accountId,
  start,
  end,
  groupBy,
  currency,
  billIncludes,
  enabled = true,
}: AccountSankeyChartProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const othersLabel = t('charts.others');
  const spans = segments(start, end);
  const { data, cause, loading, refresh } = useRead(
    {
      queryKey: [
        'bills',
        'account-sankey',
        metric,
        accountId,
        spans,
        groupBy,
        currency,
        billIncludes,
        rbacAccessId,
        othersLabel,
      ],
      staleTime: 30_000,
      gcTime: 60_000,
      queryFn: async ({ signal }) => {
        const charts: BillSankey[] = [];
        for (const { granularity, ...timePeriod } of spans) {
          const request = {
            granularity,
            timePeriod,
            billType: metric,
            groupBy,
            includes: billIncludes,
            toCurrency: currency,
          };
          // One after the other: the engine works out flows one at a time.
          const answer = await BillsService.getABillsSankey(accountId, request, rbacAccessId, signal);
          const chart = requireQuerySuccess(answer).data?.dataPlane?.sankey;
          if (chart) charts.push(chart);
        }
        return mergeSankeyCharts(charts, othersLabel);
      },
    },
    enabled && accountId !== '' && spans.length > 0,
  );

  if (loading) return <LoadingState label={t('loading')} />;
  if (cause) return <QueryErrorState error={cause} onRetry={refresh} />;
  const month = start === end ? start : `${start} ~ ${end}`;
  return (
    <div className="flex h-full min-h-0 flex-col">
      <div className="min-h-0 flex-1">
        <SankeyView
          nodes={data?.nodes ?? []}
          links={data?.links ?? []}
          currency={currency}
          emptyHint={t('empty.noBillData', { month })}
        />
      </div>
      {Boolean(data?.links.length) && (
        <p className="px-4 pb-2 text-caption text-muted-foreground">{t('charts.sankeyPositiveOnly')}</p>
      )}
    </div>
  );
}
