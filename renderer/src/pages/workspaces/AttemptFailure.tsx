import { useTranslation } from 'react-i18next';

/** Under the button whose work has failed. */
export function AttemptFailure() {
  const { t } = useTranslation('common');
  return (
    <p role="alert" className="mt-1.5 text-caption text-destructive">
      {t('state.error')}
    </p>
  );
}
