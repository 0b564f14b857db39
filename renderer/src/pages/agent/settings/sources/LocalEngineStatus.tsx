/*
 * Turns an engine's availability into one badge. If it can't be used, the first missing step picks
 * the text: install before sign-in, and plain unavailable without setup or with both steps done.
 */
import { useTranslation } from 'react-i18next';
import type { EngineInfo } from '#bridge/agent.ts';
import { Badge } from '#page/components/Badge.tsx';

/** Whether a command-line tool can be used, and what it lacks. */
export function LocalEngineStatus({ engine: { available, setup } }: { engine: EngineInfo }) {
  const { t } = useTranslation('agent');
  if (available) return <Badge variant="success">{t('provider.ready')}</Badge>;
  const lacks = !setup
    ? 'unavailable'
    : !setup.installed
      ? 'installRequired'
      : !setup.loggedIn
        ? 'signInRequired'
        : 'unavailable';
  return <Badge variant="outline">{t(`provider.${lacks}`)}</Badge>;
}
