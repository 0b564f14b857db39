import { useTranslation } from 'react-i18next';
import { ChosenTrend } from '../detail/ChosenTrend.tsx';

interface DbTrendProps {
  accountId: string;
  mrn: string;
  /** The engine's metrics, by "cpu", "mem" and "storage". */
  ids: Record<string, string>;
}

/** How one of the database's figures went over the last days. */
export function DbTrend(source: DbTrendProps) {
  const { t } = useTranslation('resource');
  return (
    <ChosenTrend
      {...source}
      options={[
        { value: 'cpu', label: t('detail.trendCpu') },
        { value: 'mem', label: t('detail.trendMem') },
        { value: 'storage', label: t('detail.trendStorage') },
      ]}
    />
  );
}
