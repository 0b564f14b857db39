/*
 * Joins translated parts with a middle dot: a comparison with the period before, which months and
 * quarters follow with the same period a year earlier, or else the length in days, and last the
 * granularity.
 */
import { useTranslation } from 'react-i18next';
import { daysBetween, isCompared, parsePeriod, type PeriodKey, previousOf, stepPeriod } from '#common/period.ts';
import { mdSpan, usePeriodLabel } from './usePeriodLabel.ts';

/** What stands under a period's name: its length, or what it is compared with, and how it is drawn. */
export function usePeriodSubtitle(value: PeriodKey, compare: boolean): string {
  const { t, i18n } = useTranslation('bills');
  const labelOf = usePeriodLabel();
  const period = parsePeriod(value);
  const { key, kind, start, end, granularity } = period;
  const parts: string[] = [];
  if (compare && isCompared(period)) {
    const named = kind === 'day' || kind === 'month' || kind === 'quarter' || kind === 'year';
    const before = previousOf(period);
    // A week, a rolling window or a free range is named by the dates it is compared with, not by a
    // label.
    const x = named ? labelOf(stepPeriod(key, -1)!) : mdSpan(before.start, before.end, i18n.language);
    parts.push(t('billOverview.period.compare', { x }));
    if (kind === 'month' || kind === 'quarter') {
      // Only the four digits of the year change: 2026-03 gives 2025-03, 2026-Q1 gives 2025-Q1.
      const yearBefore = `${Number(key.slice(0, 4)) - 1}${key.slice(4)}`;
      parts.push(t('billOverview.period.yoy', { x: labelOf(yearBefore) }));
    }
  } else if (kind !== 'day') {
    parts.push(t('billOverview.period.total', { n: daysBetween(start, end) }));
  }
  parts.push(granularity === 'daily' ? t('billOverview.period.daily') : t('billOverview.period.monthly'));
  return parts.join(' · ');
}
