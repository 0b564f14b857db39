import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';

/** Long enough to note the path, in milliseconds. */
const SHOWN = 60_000;

const TEXTS = {
  chats: 'agent:chat.setAside',
  workspaces: 'common:workspace.setAside',
  agentSettings: 'agent:provider.setAside',
};

/** Tells of each of the user's files that could not be read, once. */
export function useDamagedFiles(): void {
  const { t } = useTranslation(['agent', 'common']);
  const toast = useToast();
  useEffect(() => {
    const told = new Set<string>();
    const tell = async () => {
      for (const { what, path } of await window.qan.app.damagedFiles()) {
        if (!told.has(path)) toast.error(t(TEXTS[what], { path }), SHOWN);
        told.add(path);
      }
    };
    const look = () => void tell().catch(error => console.warn('[app] damaged files', error));
    look();
    return window.qan.app.onFileDamaged(look);
  }, [t, toast]);
}
