import { useTranslation } from 'react-i18next';
import { EPSILON } from '#common/money.ts';
import type { PanelChartModel } from '../data/PanelChartModel.ts';

interface MonthlyNoteProps {
  model: Pick<PanelChartModel, 'leftOut' | 'isCut'>;
  formatValue: (value: number) => string;
  onRetry: () => unknown;
}

/** Says what a panel lacks of accounts that are billed by the month. */
export function MonthlyNote({ model: { leftOut = 0, isCut = false }, formatValue, onRetry }: MonthlyNoteProps) {
  const { t } = useTranslation('bills');
  const note = [
    leftOut === null && t('dashboard.monthlyUnknown'),
    leftOut !== null && Math.abs(leftOut) >= EPSILON && t('dashboard.monthlyLeftOut', { amount: formatValue(leftOut) }),
    isCut && t('aggregateBrief.calendarPartialRange'),
  ]
    .filter(Boolean)
    .join(' · ');
  if (!note) return null;
  return (
    <div className="flex justify-center gap-2 text-[11px] leading-[14px] text-muted-foreground">
      <p title={note} className="truncate">
        {note}
      </p>
      {leftOut === null && (
        <button type="button" className="shrink-0 text-brand hover:underline" onClick={onRetry}>
          {t('common:queryError.retry')}
        </button>
      )}
    </div>
  );
}
