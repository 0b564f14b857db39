import { useTranslation } from 'react-i18next';
import { errorKind } from '#page/api/errorKind.ts';
import { errorMessage } from '#page/api/errorMessage.ts';

/** Why an account of the organisation has no figures: its share was withdrawn, for instance. The others have theirs. */
export function Refusal({ error }: { error: unknown }) {
  const { t } = useTranslation('common');
  const reason = errorKind(error) === 'forbidden' ? t('asyncState.forbiddenTitle') : errorMessage(error);
  return <span className="text-warning-ink">{reason || t('state.loadFailed')}</span>;
}
