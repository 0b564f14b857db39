import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { longDay } from '#page/components/longDates.ts';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import type { DayDetail } from './DayDetail.ts';
import { DayEntries } from './DayEntries.tsx';
import { DayGroups } from './DayGroups.tsx';
import { dayCost } from './dayCost.ts';

interface CalendarDayDialogProps extends DayDetail {
  /** The provider's subscription charges can be listed. */
  detailed: boolean;
  /** The calendar knows of subscriptions on this day. */
  marked: boolean;
  hasSubscriptions: boolean;
  onClose: () => void;
}

const COMPONENTS = ['onDemand', 'subscription'] as const;
type Component = (typeof COMPONENTS)[number];

/** What made up one day's cost, or is expected to. */
export function CalendarDayDialog({ detailed, marked, hasSubscriptions, onClose, ...day }: CalendarDayDialogProps) {
  const { t, i18n } = useTranslation('bills');
  const { amount, forecast } = dayCost(day.bill, day.metric);
  const onlySubscriptions = amount?.onDemand === 0 && (amount.subscription !== 0 || hasSubscriptions);
  const [tab, setTab] = useState<Component>(detailed && onlySubscriptions ? 'subscription' : 'onDemand');
  const [page, setPage] = useState(0);

  const money = (value: number | undefined) =>
    value === undefined ? '—' : (forecast ? '≈ ' : '') + formatCurrency(value, day.request.toCurrency);
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent aria-describedby={undefined} className="h-[min(86vh,640px)] max-w-[640px]">
        <DialogHeader>
          <DialogTitle>
            {`${longDay(day.date, i18n.language)} · ${t(forecast ? 'costCalendar.forecastDetails' : 'costCalendar.dayDetails')}`}
          </DialogTitle>
        </DialogHeader>
        <div className="flex shrink-0 justify-between gap-3 px-5 pt-3 text-muted-foreground">
          <span>{t(`charts.${day.metric}`)}</span>
          <span className="tnum">
            {`${t('costCalendar.total')} `}
            <span className="font-semibold text-foreground">{money(amount?.total)}</span>
          </span>
        </div>
        <Tabs value={tab} onValueChange={value => setTab(value as Component)} className="shrink-0 px-5 pt-1">
          <TabsList aria-label={t('costCalendar.dayDetails')} className="grid grid-cols-2">
            {COMPONENTS.map(component => {
              const value = amount?.[component];
              const isNothing = forecast && component === 'subscription' && value === 0;
              return (
                <TabsTrigger key={component} value={component} className="h-auto min-h-9 min-w-0 flex-wrap py-1.5">
                  {t(forecast ? `costCalendar.${component}Forecast` : `costCalendar.${component}`)}
                  <span className="tnum font-normal">{isNothing ? '—' : money(value)}</span>
                </TabsTrigger>
              );
            })}
          </TabsList>
        </Tabs>
        {tab === 'onDemand' ? (
          <DayGroups {...day} />
        ) : (
          <DayEntries {...day} detailed={detailed} marked={marked} page={page} onPageChange={setPage} />
        )}
      </DialogContent>
    </Dialog>
  );
}
