/*
 * Shows a dialog for one day with its total, a tab for each part of the cost and, below them,
 * whatever the caller passes as children. It keeps no state: the caller owns the chosen part,
 * reacts to onPartChange and supplies the matching content.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { longDay } from '#page/components/longDates.ts';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';

/**
 * Sets the order of the tabs, the type DayPart and the keys of amounts. It also forms translation
 * keys, so a new part needs texts both for its name and for its name with "Forecast" added.
 */
const PARTS = ['onDemand', 'subscription'] as const;
export type DayPart = (typeof PARTS)[number];

interface DayDialogProps {
  date: string;
  /** The day is still to come. */
  forecast: boolean;
  metric: Metric;
  /**
   * Ready to print, currency included; nothing is formatted here.
   */
  total: string;
  /** What each part cost. */
  amounts: Record<DayPart, ReactNode>;
  part: DayPart;
  onPartChange: (part: DayPart) => void;
  /**
   * The dialog is rendered as open for as long as it is mounted, so the caller has to stop
   * rendering it when this is called.
   */
  onClose: () => void;
  /** What the chosen part is made of. */
  children: ReactNode;
}

/** What made up one day's cost, on demand and by subscription. */
export function DayDialog(props: DayDialogProps) {
  const { date, forecast, metric, total, amounts, part, onPartChange, onClose, children } = props;
  const { t, i18n } = useTranslation('bills');
  // The cast to DayPart holds because the tabs take their values from PARTS alone.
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
            <span className="font-semibold text-foreground">{total}</span>
          </span>
        </div>
        <Tabs value={part} onValueChange={value => onPartChange(value as DayPart)} className="shrink-0 px-5 pt-1">
          <TabsList aria-label={t('costCalendar.dayDetails')} className="grid grid-cols-2">
            {PARTS.map(each => (
              <TabsTrigger key={each} value={each} className="h-auto min-h-9 min-w-0 flex-wrap py-1.5">
                {t(forecast ? `costCalendar.${each}Forecast` : `costCalendar.${each}`)}
                <span className="tnum font-normal">{amounts[each]}</span>
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        {children}
      </DialogContent>
    </Dialog>
  );
}
