import { CalendarClock } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { parseCron } from '#common/cron.ts';

/** A cron text in words, above the text itself. */
export function ScheduleText({ spec }: { spec: string }) {
  const { t } = useTranslation('notification');
  const { frequency, time, weekday, monthday } = parseCron(spec);
  const weekdays = t('weekday', { returnObjects: true, defaultValue: [] }) as string[];
  const parts = [
    t(`freq.${frequency}`),
    frequency === 'weekly' && weekday !== null && weekdays[weekday],
    frequency === 'monthly' && monthday !== null && t('monthdayFmt', { day: monthday }),
    time,
  ];
  return (
    <span className="flex min-w-0 gap-2">
      <CalendarClock aria-hidden className="mt-0.5 size-4 shrink-0 text-muted-on-shell" />
      <span className="min-w-0">
        <span className="block truncate">{parts.filter(Boolean).join(' · ')}</span>
        <span className="block truncate font-mono text-[11px] leading-4 text-muted-on-shell">{spec}</span>
      </span>
    </span>
  );
}
