import { useTranslation } from 'react-i18next';

/** In place of a part of what a resource opens into. */
export function ShortFailure({ onRetry }: { onRetry: () => unknown }) {
  const { t } = useTranslation('resource');
  return (
    <p className="flex items-center gap-2 text-caption text-destructive">
      {t('detail.loadFailed')}
      <button type="button" className="font-medium underline underline-offset-2" onClick={() => void onRetry()}>
        {t('common:queryError.retry')}
      </button>
    </p>
  );
}
