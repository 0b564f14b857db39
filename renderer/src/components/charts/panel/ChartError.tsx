import { useTranslation } from 'react-i18next';
import { Button } from '../../Button.tsx';

interface ChartErrorProps {
  message: string;
  /** Absent where the data is another view's. */
  onRetry?: (() => unknown) | undefined;
}

/** Stands in the place of a chart that could not be loaded. */
export function ChartError({ message, onRetry }: ChartErrorProps) {
  const { t } = useTranslation('common');
  return (
    <div
      role="alert"
      className="flex h-full flex-col items-center justify-center gap-3 px-6 text-center wrap-anywhere text-destructive select-text"
    >
      {message}
      {onRetry && (
        <Button variant="secondary" size="sm" onClick={() => void onRetry()}>
          {t('action.retry')}
        </Button>
      )}
    </div>
  );
}
