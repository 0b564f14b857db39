import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';

/** Long enough to note the path, in milliseconds. */
const SHOWN = 60_000;

/** Tells once that the file of conversations, or that of workspaces, was damaged. */
export function useDamagedFiles(): void {
  const { t } = useTranslation(['agent', 'common']);
  const toast = useToast();
  useEffect(
    () => window.qan.agent.onChatsSetAside(path => toast.error(t('chat.setAside', { path }), SHOWN)),
    [t, toast],
  );
  useEffect(() => {
    const tell = (path: string) => path && toast.error(t('common:workspace.setAside', { path }), SHOWN);
    window.qan.workspace.setAside().then(tell, error => console.warn('[workspace]', error));
  }, [t, toast]);
}
