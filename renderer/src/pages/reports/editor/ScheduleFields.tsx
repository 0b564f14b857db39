/*
 * Edits a schedule that the caller holds. The pills choose the frequency, and below them stands
 * either a free cron text or a time, with a day where the frequency needs one. Each change hands
 * up only its own part, so the weekday, the day of the month and the custom text outlast a switch
 * to another frequency and back.
 */
import { useTranslation } from 'react-i18next';
import { ChoicePills } from '#page/components/ChoicePills.tsx';
import { Input } from '#page/components/Input.tsx';
import { Select } from '#page/components/Select.tsx';
import { TimeField } from '#page/components/TimeField.tsx';
import { FREQUENCIES, type ScheduleForm, scheduleText } from './scheduleForm.ts';

interface ScheduleFieldsProps {
  schedule: ScheduleForm;
  /**
   * The caller has to merge the part into the whole schedule; taken as the new schedule, it would
   * lose the other fields.
   */
  onChange: (part: Partial<ScheduleForm>) => void;
}

/**
 * The days 1 to 28, which every month has, so that a report isn't skipped in a short month. A
 * stored 31 is shown after them as an extra choice.
 */
const MONTH_DAYS = Array.from({ length: 28 }, (_, index) => index + 1);

/** When a report is sent, with the schedule text that comes of it. */
export function ScheduleFields({ schedule, onChange }: ScheduleFieldsProps) {
  const { t } = useTranslation('notification');
  const { frequency, time, weekday, monthday, custom } = schedule;
  const label = t('report.schedule');
  // The position in this list is the weekday's number, so each translation has to keep the same
  // order and start with day 0.
  const weekdays = t('weekday', { returnObjects: true }) as string[];
  // A stored later day stays until another one is chosen.
  const days = MONTH_DAYS.includes(monthday) ? MONTH_DAYS : [...MONTH_DAYS, monthday];
  // The selects work with strings, hence the conversions both ways. While the time is empty, no
  // schedule text is made or shown.
  return (
    <div className="grid gap-2">
      <ChoicePills
        ariaLabel={label}
        value={frequency}
        options={FREQUENCIES.map(value => ({ value, label: t(`freq.${value}`) }))}
        onChange={next => onChange({ frequency: next })}
      />
      {frequency === 'custom' ? (
        <Input
          value={custom}
          placeholder="0 9 * * 1"
          aria-label={t('cronLabel')}
          className="font-mono"
          onChange={event => onChange({ custom: event.target.value })}
        />
      ) : (
        <div className="flex items-center gap-2">
          {frequency === 'weekly' && (
            <Select
              ariaLabel={label}
              className="h-8 w-24"
              value={String(weekday)}
              onChange={day => onChange({ weekday: Number(day) })}
              options={weekdays.map((name, index) => ({ value: String(index), label: name }))}
            />
          )}
          {frequency === 'monthly' && (
            <Select
              ariaLabel={label}
              className="h-8 w-28"
              value={String(monthday)}
              onChange={day => onChange({ monthday: Number(day) })}
              options={days.map(day => ({ value: String(day), label: t('monthdayFmt', { day }) }))}
            />
          )}
          <TimeField value={time} ariaLabel={t('report.time')} onChange={next => onChange({ time: next })} />
          <span className="ml-1 font-mono text-caption text-muted-on-shell">{time && scheduleText(schedule)}</span>
        </div>
      )}
    </div>
  );
}
