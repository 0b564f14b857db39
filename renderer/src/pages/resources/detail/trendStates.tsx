import { useTranslation } from 'react-i18next';
import { Spinner } from '#page/components/Spinner.tsx';

/** As high as the chart that will come. */
export const TrendLoading = () => (
  <div aria-busy className="flex h-45 w-full items-center justify-center">
    <Spinner className="size-4 text-muted-foreground" />
  </div>
);

export function TrendEmpty() {
  const { t } = useTranslation('resource');
  return <p className="text-caption text-muted-foreground">{t('detail.noTrendData')}</p>;
}
