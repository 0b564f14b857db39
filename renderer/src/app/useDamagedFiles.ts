import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';

/** Long enough to note the path, in milliseconds. */
const SHOWN = 60_000;

/** Tells once that the file of conversations was damaged. */
export function useChatsSetAside(): void {
  const { t } = useTranslation('agent');
  const toast = useToast();
  useEffect(
    () => window.qan.agent.onChatsSetAside(path => toast.error(t('chat.setAside', { path }), SHOWN)),
    [t, toast],
  );
}
