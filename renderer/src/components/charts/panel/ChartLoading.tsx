import { useTranslation } from 'react-i18next';
import { LoadingState } from '../../LoadingState.tsx';

export function ChartLoading() {
  const { t } = useTranslation('bills');
  return <LoadingState label={t('loading')} />;
}
