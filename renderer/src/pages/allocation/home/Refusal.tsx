import { useTranslation } from 'react-i18next';
import { errorKind } from '#page/api/errorKind.ts';
import { errorMessage } from '#page/api/errorMessage.ts';

/** Why an account of the organisation has no figures: its share was withdrawn, for instance. The others have theirs. */
export function Refusal({ error }: { error: unknown }) {
  const { t } = useTranslation('common');
  const reason = {
    forbidden: t('asyncState.forbiddenTitle'),
    'not-found': t('state.gone'),
    error: errorMessage(error) || t('state.loadFailed'),
  }[errorKind(error)];
  return <span className="text-warning-ink">{reason}</span>;
}
