import { useTranslation } from 'react-i18next';
import { ChosenTrend } from '../detail/ChosenTrend.tsx';

interface InstanceTrendProps {
  accountId: string;
  mrn: string;
  /** The engine's metrics, by "cpu", "mem" and "iops". */
  ids: Record<string, string>;
}

/** How busy a server was over the last days. */
export function InstanceTrend(source: InstanceTrendProps) {
  const { t } = useTranslation('resource');
  return (
    <ChosenTrend
      {...source}
      options={[
        { value: 'cpu', label: t('detail.trendCpu'), name: t('detail.cpuUtil') },
        { value: 'mem', label: t('detail.trendMem'), name: t('detail.memUtil') },
        { value: 'iops', label: t('detail.trendIops'), name: t('detail.iopsUtil') },
      ]}
    />
  );
}
