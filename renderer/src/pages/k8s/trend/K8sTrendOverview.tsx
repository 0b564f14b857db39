import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import type { K8sTrendPoint } from '#page/api/K8sService.ts';
import { useK8sTrend } from '#page/api/useK8sTrend.ts';
import { cn } from '#page/components/classNames.ts';
import { amountFontSizeClass } from '#page/components/money/amountFontSizeClass.ts';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { OverviewCard } from '../OverviewCard.tsx';
import { OVERVIEW_GRID } from '../overviewGrid.ts';
import { Row } from '../Row.tsx';
import type { K8sTrendProps } from './K8sTrendProps.ts';
import { idleShare, rangeFigures } from './rangeFigures.ts';
import { StructureCard } from './StructureCard.tsx';

const NO_VALUE = '—';

/** What a longer period of a cluster comes to. */
export function K8sTrendOverview(props: K8sTrendProps) {
  const { currency, granularity } = props;
  const { t } = useTranslation('k8s');
  const { data, cause, refresh } = useK8sTrend(props, props);
  const figures = useMemo(() => data && rangeFigures(data), [data]);
  const daily = granularity === 'daily';
  const money = (amount: number) => formatCurrency(amount, currency);
  const dated = (point: K8sTrendPoint, value: string) => `${point.timestamp.slice(0, daily ? 10 : 7)} · ${value}`;

  const cards = () => {
    if (!figures) {
      const titles = [t('trend.payment'), t('trend.idle'), t('trend.invoice')];
      return titles.map(title => <LoadingCard key={title} title={title} />);
    }
    const { peak, lowest, idlest, discount } = figures;
    const idleRate = idleShare(figures);
    return (
      <>
        <OverviewCard title={t('trend.payment')}>
          <MoneyAmount value={figures.total} currency={currency} size="lg" />
          <dl className={ROWS}>
            <Row label={t(daily ? 'trend.avgDaily' : 'trend.avgMonthly')} value={money(figures.average)} />
            {peak && (
              <Row label={t(daily ? 'trend.peakDay' : 'trend.peakMonth')} value={dated(peak, money(peak.total))} />
            )}
            {lowest && (
              <Row label={t(daily ? 'trend.lowDay' : 'trend.lowMonth')} value={dated(lowest, money(lowest.total))} />
            )}
          </dl>
        </OverviewCard>
        <OverviewCard title={t('trend.idle')}>
          <div
            className={cn(
              amountFontSizeClass(money(figures.idle)),
              'tnum leading-tight font-semibold tracking-[-0.02em] text-warning',
            )}
          >
            {money(figures.idle)}
          </div>
          <div className="mt-1.5 h-1.5 overflow-hidden rounded-full bg-foreground/10">
            <div className="h-full rounded-full bg-warning" style={{ width: `${Math.min(idleRate, 100)}%` }} />
          </div>
          <p className="tnum mt-1 text-caption text-muted-foreground">
            {`${t('cards.idleOfTotal')} ${percentText(idleRate)}`}
          </p>
          <dl className={ROWS}>
            {idlest && (
              <Row
                label={t(daily ? 'trend.idlestDay' : 'trend.idlestMonth')}
                value={dated(idlest, percentText(idleShare(idlest)))}
              />
            )}
            <Row label={t('trend.spanPeriods', { count: figures.periods })} value="" />
          </dl>
        </OverviewCard>
        <OverviewCard title={t('trend.invoice')}>
          <MoneyAmount value={figures.invoice} currency={currency} size="lg" />
          <dl className={ROWS}>
            <Row label={t('cost.listPrice')} value={money(figures.gross)} />
            <Row label={t('trend.avgRate')} value={discount === null ? NO_VALUE : percentText(discount)} />
            <Row label={t('cost.deduction')} value={figures.coupon > EPSILON ? money(figures.coupon) : NO_VALUE} />
          </dl>
        </OverviewCard>
      </>
    );
  };

  return (
    <div className="@container">
      <div className={OVERVIEW_GRID}>
        {cause && !data ? (
          <QueryErrorState error={cause} onRetry={refresh} className="@min-[1080px]:col-span-3" />
        ) : (
          cards()
        )}
        <StructureCard {...props} />
      </div>
    </div>
  );
}

/** At the bottom of their card. */
const ROWS = 'mt-auto flex flex-col gap-1.5 pt-4';

function LoadingCard({ title }: { title: string }) {
  return (
    <OverviewCard title={title}>
      <Skeleton className="mt-2 h-6 w-1/2" />
      <div className={ROWS}>
        <Skeleton />
        <Skeleton />
        <Skeleton />
      </div>
    </OverviewCard>
  );
}
