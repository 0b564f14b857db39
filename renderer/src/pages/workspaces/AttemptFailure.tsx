import { useTranslation } from 'react-i18next';
import { FailureText } from '#page/components/FailureText.tsx';

/** Under the button whose work has failed. */
export function AttemptFailure() {
  const { t } = useTranslation('common');
  return <FailureText className="mt-1.5 text-caption">{t('state.error')}</FailureText>;
}
