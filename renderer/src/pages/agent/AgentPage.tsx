import { useEffect, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { agentScope } from '#page/app/context/agent/agentScope.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { AgentChat } from './chat/AgentChat.tsx';
import { useAgentChat } from './chat/useAgentChat.ts';
import { SessionList } from './SessionList.tsx';

/** The user's conversations with the agent. The address names the open one. */
export function AgentPage() {
  const { t } = useTranslation('nav');
  const kind = t('agent');
  const [search, setSearch] = useSearchParams();
  const activeId = search.get('session');
  const sessions = useAsyncData(() => window.qan.agent.sessions.list(), []);
  const { refresh } = sessions;
  useEffect(() => window.qan.agent.onSessionsChanged(() => void refresh()), [refresh]);

  const open = (sessionId: string | null) => setSearch(sessionId ? { session: sessionId } : {});
  const chat = useAgentChat(activeId, sessionId => {
    open(sessionId);
    void refresh();
  });

  // A question that was typed on another page begins a conversation of its own.
  const handedOver = useSyncExternalStore(agentScope.subscribe, () => agentScope.get().prompt);
  const { ask } = chat;
  useEffect(() => {
    if (!handedOver) return;
    if (activeId) {
      setSearch({});
      return;
    }
    agentScope.setPrompt(null);
    void ask(handedOver);
  }, [handedOver, activeId, ask, setSearch]);

  const title = sessions.data?.find(({ id }) => id === activeId)?.title;
  useTabMeta({ title: title ?? kind, kind, fields: [] });
  useShellBreadcrumb(title ? [kind, title] : [kind]);

  return (
    <div className="flex h-full min-h-0">
      <SessionList sessions={sessions} activeId={activeId} onOpen={open} />
      <AgentChat chat={chat} />
    </div>
  );
}
