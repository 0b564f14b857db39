/*
 * Lets the user pick two days and turns them into a `from~to` period key. The parent holds both
 * dates: each pick goes out through `onChange`, cut off at today, and comes back as props. Nothing
 * is chosen until the button passes the key to `onApply`.
 */
import { useTranslation } from 'react-i18next';
import { daysBetween, parsePeriod, type PeriodKey, previousOf } from '#common/period.ts';
import { Button } from '../Button.tsx';
import { DayRangePicker } from './DayRangePicker.tsx';
import { mdSpan } from './usePeriodLabel.ts';
import { useToday } from '../useToday.ts';

interface CustomRangeProps {
  from: string;
  to: string;
  onChange: (range: { from: string; to: string }) => void;
  onApply: (key: PeriodKey) => void;
}

/** Dates of the user's own. */
export function CustomRange({ from, to, onChange, onApply }: CustomRangeProps) {
  const { t, i18n } = useTranslation('bills');
  const now = useToday();
  // Dates as YYYY-MM-DD sort as text in the order of time. On 2025-05-20 a pick of 05-18 to 05-25
  // becomes 05-18 to 05-20, and one that lies wholly ahead becomes today alone.
  const upToToday = (day: string) => (day < now ? day : now);
  const key = `${from}~${to}`;
  // Equal dates are valid: they make a range of one day.
  const valid = Boolean(from && to) && from <= to;
  const before = previousOf(parsePeriod(key));
  return (
    <div className="flex flex-col gap-3">
      <p className="text-muted-foreground">{t('billOverview.period.customHint')}</p>
      <DayRangePicker
        startValue={from}
        endValue={to}
        ariaLabel={t('billOverview.period.customHint')}
        onChange={(start, end) => onChange({ from: upToToday(start), to: upToToday(end) })}
      />
      {valid && (
        <p className="tnum text-caption text-muted-foreground">
          {t('billOverview.period.customSummary', {
            n: daysBetween(from, to),
            range: mdSpan(before.start, before.end, i18n.language),
          })}
        </p>
      )}
      <Button size="sm" disabled={!valid} className="self-start" onClick={() => onApply(key)}>
        {t('billOverview.period.apply')}
      </Button>
    </div>
  );
}
