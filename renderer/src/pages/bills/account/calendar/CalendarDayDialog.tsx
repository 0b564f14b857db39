import { useState } from 'react';
import { formatCurrency } from '#common/money.ts';
import type { DayDetail } from '#page/billParts/calendar/DayDetail.ts';
import { DayDialog, type DayPart } from '#page/billParts/calendar/DayDialog.tsx';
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

/** What made up one day's cost, or is expected to. */
export function CalendarDayDialog({ detailed, marked, hasSubscriptions, onClose, ...day }: CalendarDayDialogProps) {
  const { amount, forecast } = dayCost(day.bill, day.metric);
  const onlySubscriptions = amount?.onDemand === 0 && (amount.subscription !== 0 || hasSubscriptions);
  const [part, setPart] = useState<DayPart>(detailed && onlySubscriptions ? 'subscription' : 'onDemand');
  const [page, setPage] = useState(0);

  const money = (value: number | undefined) =>
    value === undefined ? '—' : (forecast ? '≈ ' : '') + formatCurrency(value, day.request.toCurrency);
  const amountOf = (part: DayPart) =>
    forecast && part === 'subscription' && amount?.subscription === 0 ? '—' : money(amount?.[part]);
  return (
    <DayDialog
      date={day.date}
      forecast={forecast}
      metric={day.metric}
      total={money(amount?.total)}
      amounts={{ onDemand: amountOf('onDemand'), subscription: amountOf('subscription') }}
      part={part}
      onPartChange={setPart}
      onClose={onClose}
    >
      {part === 'onDemand' ? (
        <DayGroups {...day} />
      ) : (
        <DayEntries {...day} detailed={detailed} marked={marked} page={page} onPageChange={setPage} />
      )}
    </DayDialog>
  );
}
