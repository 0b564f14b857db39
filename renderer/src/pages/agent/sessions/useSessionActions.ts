/*
 * Gives the list its writes. Each one goes through useSave, which reports a failure, and has the
 * lists read again when it has succeeded. Deleting the open conversation also starts a new chat.
 */
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useSave } from '#page/components/useSave.ts';

interface SessionActionsOptions {
  activeId: string | null;
  onNewChat: () => void;
  /** Reads conversations and groups again. */
  refresh: () => unknown;
}

/** What the list does to conversations and their groups. */
export function useSessionActions({ activeId, onNewChat, refresh }: SessionActionsOptions) {
  const { t } = useTranslation('common');
  const { sessions, groups } = window.qan.agent;
  // Takes the write itself as its argument, so one hook serves all the single changes.
  const { save } = useSave((write: () => Promise<unknown>) => write(), { failed: t('state.error') });
  // Has a hook of its own because its failure is told in the error's own words and logged.
  const { save: removeAll } = useSave(sessions.removeMany, {
    failed: error => {
      console.error('[agent] removeMany failed', error);
      return errorMessage(error) || String(error);
    },
  });
  // A failed write changes nothing on show, so nothing is read again.
  const change = async (write: () => Promise<unknown>) => {
    if (await save(write)) refresh();
  };
  return {
    rename: (sessionId: string, title: string) => change(() => sessions.rename(sessionId, title)),
    move: (sessionId: string, groupId: string | null) => change(() => sessions.setGroup(sessionId, groupId)),
    remove: (sessionId: string) =>
      change(async () => {
        await sessions.remove(sessionId);
        // Comes after the removal: if that fails, the open conversation stays open.
        if (sessionId === activeId) onNewChat();
      }),
    /** True when they are gone. */
    removeMany: async (sessionIds: string[]) => {
      if (!(await removeAll(sessionIds))) return false;
      if (activeId && sessionIds.includes(activeId)) onNewChat();
      refresh();
      return true;
    },
    createGroup: (name: string, sessionId?: string) =>
      change(async () => {
        // The group must exist before its id can be given to the conversation.
        const group = await groups.create(name);
        if (sessionId) await sessions.setGroup(sessionId, group.id);
      }),
    renameGroup: (groupId: string, name: string) => change(() => groups.rename(groupId, name)),
    removeGroup: (groupId: string) => change(() => groups.remove(groupId)),
  };
}
