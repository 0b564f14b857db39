import { useTranslation } from 'react-i18next';
import { Skeleton } from '../../Skeleton.tsx';

/** Percent of the chart's height. */
const COLUMNS = [46, 62, 54, 78, 66, 88, 72, 58, 82, 64, 74, 50];

/** Fills the place of a chart until its data has come. */
export function ChartLoading() {
  const { t } = useTranslation('bills');
  return (
    <output aria-busy aria-label={t('loading')} className="flex h-full min-h-36 items-end gap-[2%] px-4 pt-4">
      <span className="sr-only">{t('loading')}</span>
      {COLUMNS.map(height => (
        <Skeleton key={height} className="h-auto flex-1" style={{ height: `${height}%` }} />
      ))}
    </output>
  );
}
