import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { buildCronSpec, type CronParts, cronPeriodOf, parseCronSpec } from '#common/cron.ts';
import { Select } from './Select.tsx';

interface CronPresetPickerProps {
  spec: string;
  onChange: (spec: string) => void;
}

const numbers = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, index) => first + index);

/** Chooses a sync schedule: every hour, day or month at a time. The owner keeps the cron text. */
export function CronPresetPicker({ spec, onChange }: CronPresetPickerProps) {
  const { t } = useTranslation('account');
  const parts = parseCronSpec(spec);
  // "Monthly" stays chosen on "every day".
  const [chosen, setChosen] = useState(cronPeriodOf(parts));
  const period = parts.day === '*' ? chosen : 'month';
  const change = (changed: Partial<CronParts>) => onChange(buildCronSpec({ ...parts, ...changed }));
  const choosePeriod = (next: 'day' | 'month') => {
    setChosen(next);
    if (next === 'day') change({ day: '*' });
    else if (parts.day === '*') change({ day: '1' });
  };

  const days = numbers(1, 31).map(day => ({
    value: String(day),
    label: t('cron.daySuffix', { day, defaultValue: `Day ${day}` }),
  }));
  const hours = numbers(0, 23).map(hour => ({
    value: String(hour),
    label: t('cron.hourSuffix', { hour, defaultValue: `${hour}:00` }),
  }));
  const minutes = numbers(0, 59).map(minute => ({
    value: String(minute),
    label: t('cron.minuteSuffix', { minute, defaultValue: `${minute} min` }),
  }));

  return (
    <div className="flex flex-wrap items-center gap-2">
      <Select
        className="w-28"
        ariaLabel={t('cron.periodAria', { defaultValue: 'Period' })}
        value={period}
        onChange={choosePeriod}
        options={[
          { value: 'month', label: t('cron.periodMonth', { defaultValue: 'Monthly' }) },
          { value: 'day', label: t('cron.periodDay', { defaultValue: 'Daily' }) },
        ]}
      />
      {period === 'month' && (
        <Select
          className="w-28"
          ariaLabel={t('cron.dayAria', { defaultValue: 'Day' })}
          value={parts.day}
          onChange={day => change({ day })}
          options={[{ value: '*', label: t('cron.everyDay', { defaultValue: 'Every day' }) }, ...days]}
        />
      )}
      <div className="flex items-center gap-2">
        <Select
          className="w-32"
          ariaLabel={t('cron.hourAria', { defaultValue: 'Hour' })}
          value={parts.hour}
          onChange={hour => change({ hour })}
          options={[{ value: '*', label: t('cron.everyHour', { defaultValue: 'Every hour' }) }, ...hours]}
        />
        <span className="text-muted-foreground">{':'}</span>
        <Select
          className="w-28"
          ariaLabel={t('cron.minuteAria', { defaultValue: 'Minute' })}
          value={parts.minute}
          onChange={minute => change({ minute })}
          options={minutes}
        />
      </div>
      <span className="font-mono text-caption text-muted-foreground">
        {t('cron.crontabFormat', { spec, defaultValue: spec })}
      </span>
    </div>
  );
}
