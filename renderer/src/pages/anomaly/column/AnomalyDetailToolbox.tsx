import { Activity } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { CurrencyFlag } from '#page/components/CurrencyFlag.tsx';
import { DeltaMoney } from '#page/components/money/DeltaMoney.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { type ChargeType, getAnomalyRange } from '../days/anomalyRange.ts';
import type { AnomalyEntry } from '../days/buildAnomalyExtData.ts';

interface AnomalyDetailToolboxProps {
  data: AnomalyEntry;
  chargeType: ChargeType;
  billType: Metric;
  /** Of days that name none. */
  currency?: string;
}

/** The verdict on a day, and the figures behind it. */
export function AnomalyDetailToolbox({ data, chargeType, billType, currency: own = '' }: AnomalyDetailToolboxProps) {
  const { t } = useTranslation('bills');
  const { curr, prev, lower, upper, isAnomaly, skipped } = getAnomalyRange(data.anomaly, chargeType, billType);
  const currency = data.bill.currency || own;
  const payment = billType === 'payment';
  return (
    <div
      className={cn(
        'flex flex-col gap-2 rounded-card border px-4 py-3',
        isAnomaly ? 'border-warning/30 bg-warning/8' : 'border-success/30 bg-success/8',
      )}
    >
      <div className="flex flex-wrap items-center gap-2">
        <Activity aria-hidden className="size-4 text-muted-foreground" />
        <span className="font-semibold">
          {t(chargeType === 'onDemand' ? 'anomaly.chargeOnDemand' : 'anomaly.chargeSubscription')}
        </span>
        <Badge variant={isAnomaly ? 'warning' : 'success'}>
          {isAnomaly ? `⚠ ${t('anomaly.hasAnomaly')}` : `✓ ${t('anomaly.noAnomaly')}`}
        </Badge>
        {skipped && <Badge variant="warning">{t('anomaly.skipped')}</Badge>}
        <span className="ml-auto flex items-center gap-2">
          <CurrencyFlag currency={currency} />
          {currency}
        </span>
      </div>
      <div className="tnum flex flex-wrap items-center gap-x-3 gap-y-1">
        <span className={cn('border-l-[3px] pl-2', payment ? 'border-info' : 'border-destructive')}>
          {t(payment ? 'anomaly.billPayment' : 'anomaly.billInvoice')}
        </span>
        <DeltaMoney curr={curr} prev={prev} currency={currency} box />
        <MoneyAmount value={curr} currency={currency} />
        <span className="text-muted-foreground">
          {`${formatCurrency(lower, currency)} ~ ${formatCurrency(upper, currency)}`}
        </span>
      </div>
    </div>
  );
}
