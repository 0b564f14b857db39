import { useTranslation } from 'react-i18next';
import { EPSILON } from '#common/money.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { loadMonthlyOnly } from '../data/loadPanelModel.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';

interface MonthlyNoteProps {
  source: PanelDataSource;
  /** With the granularity by which the panel shows it. */
  range: PanelRange;
  formatValue: (value: number) => string;
}

/** Says what a panel lacks of accounts that are billed by the month. The panel doesn't wait for it. */
export function MonthlyNote({ source, range, formatValue }: MonthlyNoteProps) {
  const { t } = useTranslation('bills');
  const { data, cause, refresh } = useAsyncData(() => loadMonthlyOnly(source, range), [source, range]);
  const isUnknown = cause !== null;
  const { leftOut, isCut } = (!isUnknown && data) || { leftOut: 0, isCut: false };
  const note = [
    isUnknown && t('dashboard.monthlyUnknown'),
    Math.abs(leftOut) >= EPSILON && t('dashboard.monthlyLeftOut', { amount: formatValue(leftOut) }),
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
      {isUnknown && (
        <button type="button" className="shrink-0 text-brand hover:underline" onClick={() => void refresh()}>
          {t('common:queryError.retry')}
        </button>
      )}
    </div>
  );
}
