import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { longDay } from '#page/components/longDates.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import type { BriefAccount } from './BriefAccount.ts';

interface AggregateDayDialogProps {
  date: string;
  forecast: boolean;
  accounts: readonly BriefAccount[];
  currency: string;
  metric: Metric;
  onClose: () => void;
}

const PARTS = ['onDemand', 'subscription'] as const;
type Part = (typeof PARTS)[number];

/** Which accounts made up one day's cost, or are expected to. */
export function AggregateDayDialog(props: AggregateDayDialogProps) {
  const { date, forecast, accounts, currency, metric, onClose } = props;
  const { t, i18n } = useTranslation('bills');
  const amounts = accounts.map(account => ({
    account,
    // An account that has posted already is expected to stay at that.
    amount: forecast && account.noData ? account.payment.est : account.payment.curr,
  }));
  const sum = (part: Part | 'total') => amounts.reduce((all, { amount }) => all + (amount?.[part] ?? 0), 0);
  const money = (value: number) => (forecast ? '≈ ' : '') + formatCurrency(value, currency);
  const [part, setPart] = useState<Part>(
    sum('onDemand') === 0 && sum('subscription') !== 0 ? 'subscription' : 'onDemand',
  );
  const shown = amounts
    .map(({ account, amount }) => ({ account, value: amount?.[part] ?? 0 }))
    .filter(({ value }) => Math.abs(value) > EPSILON)
    .toSorted((one, other) => other.value - one.value);
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent aria-describedby={undefined} className="h-[min(86vh,640px)] max-w-[640px]">
        <DialogHeader>
          <DialogTitle>
            {`${longDay(date, i18n.language)} · ${t(forecast ? 'costCalendar.forecastDetails' : 'costCalendar.dayDetails')}`}
          </DialogTitle>
        </DialogHeader>
        <div className="flex shrink-0 justify-between gap-3 px-5 pt-3 text-muted-foreground">
          <span>{t(`charts.${metric}`)}</span>
          <span className="tnum">
            {`${t('costCalendar.total')} `}
            <span className="font-semibold text-foreground">{money(sum('total'))}</span>
          </span>
        </div>
        <Tabs value={part} onValueChange={value => setPart(value as Part)} className="shrink-0 px-5 pt-1">
          <TabsList aria-label={t('costCalendar.dayDetails')} className="grid grid-cols-2">
            {PARTS.map(each => (
              <TabsTrigger key={each} value={each} className="h-auto min-h-9 min-w-0 flex-wrap py-1.5">
                {t(forecast ? `costCalendar.${each}Forecast` : `costCalendar.${each}`)}
                <span className="tnum font-normal">{money(sum(each))}</span>
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        <DialogBody>
          {shown.length === 0 && <p className="text-muted-foreground">{t('costCalendar.emptyGroups')}</p>}
          <ul>
            {shown.map(({ account, value }) => (
              <li key={account.id} className="flex items-center gap-2.5 border-t border-rule py-2 first:border-0">
                <ProviderLogo type={account.type} />
                <span className="min-w-0 flex-1 truncate">{account.name || account.id}</span>
                <span className="tnum font-medium">{money(value)}</span>
              </li>
            ))}
          </ul>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
