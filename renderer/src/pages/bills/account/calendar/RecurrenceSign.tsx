import { CircleQuestionMark, type LucideIcon, Plus, Repeat } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import type { Recurrence } from './dayMarks.ts';

const signs: Record<Recurrence, { Icon: LucideIcon; label: string; color: string }> = {
  recurring: { Icon: Repeat, label: 'subscriptionCalendar.previousMonth', color: 'text-success' },
  first_seen: { Icon: Plus, label: 'subscriptionCalendar.newDate', color: 'text-info' },
  insufficient_history: {
    Icon: CircleQuestionMark,
    label: 'subscriptionCalendar.recurrence.insufficient_history',
    color: 'text-muted-foreground',
  },
};

/** Tells whether a day's subscriptions were charged a month earlier as well. */
export function RecurrenceSign({ recurrence, labelled = false }: { recurrence: Recurrence; labelled?: boolean }) {
  const { t } = useTranslation('bills');
  const { Icon, label, color } = signs[recurrence];
  const text = t(label);
  return (
    <span {...(labelled && { role: 'img', 'aria-label': text, title: text })} className={cn('shrink-0', color)}>
      <Icon aria-hidden className="size-[11px]" strokeWidth={2} />
    </span>
  );
}
