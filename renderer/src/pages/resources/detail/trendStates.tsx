/*
 * Supplies what stands in a chart's place while its data is read, when there is none and when
 * reading failed. The parts hold no state, and a retry is handed on to ShortFailure.
 */
import { useTranslation } from 'react-i18next';
import { Spinner } from '#page/components/Spinner.tsx';
import { ShortFailure } from './ShortFailure.tsx';

/** As high as the chart that will come. */
export const TrendLoading = () => (
  <div aria-busy className="flex h-45 w-full items-center justify-center">
    <Spinner className="size-4 text-muted-foreground" />
  </div>
);

/** Among other trends its title says which one has no data. */
export function TrendEmpty({ title }: { title?: string | undefined }) {
  const { t } = useTranslation('resource');
  return (
    <div className="text-caption text-muted-foreground">
      <TrendTitle title={title} />
      <p>{t('detail.noTrendData')}</p>
    </div>
  );
}

export const TrendFailed = ({ title, onRetry }: { title: string | undefined; onRetry: () => unknown }) => (
  <div className="text-caption text-muted-foreground">
    <TrendTitle title={title} />
    <ShortFailure onRetry={onRetry} />
  </div>
);

/**
 * Without a title no element is rendered and the message stands alone. It may be defined below its
 * users because they look it up only when they render.
 */
const TrendTitle = ({ title }: { title: string | undefined }) =>
  title && <div className="mb-1 font-semibold">{title}</div>;
