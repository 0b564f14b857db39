/*
 * Shows a conversation beside a page and wraps a question in what that page shows, if it tells
 * anything. The owner holds the session id and changes it through `onSession`. An analysis
 * requested through the shared `agentScope` store can take two passes of the effect: one to leave
 * the open conversation, one to ask.
 */
import { MessageSquarePlus } from 'lucide-react';
import { useEffect, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { agentScope } from '#page/app/context/agent/agentScope.ts';
import { useCurrentPageScope } from '#page/app/context/agent/currentPageScope.ts';
import { buildScopedPrompt } from '#page/app/context/agent/prompts.ts';
import { Button } from '#page/components/Button.tsx';
import { AgentChat } from './chat/AgentChat.tsx';
import { useAgentChat } from './chat/useAgentChat.ts';

interface AgentPanelProps {
  /** Under which the page beside the panel tells what it shows. */
  contextKey: string;
  sessionId: string | null;
  onSession: (sessionId: string | null) => void;
}

/** A conversation about the page beside it. */
export function AgentPanel({ contextKey, sessionId, onSession }: AgentPanelProps) {
  const { t } = useTranslation('agent');
  const view = useCurrentPageScope(contextKey);
  const chat = useAgentChat(sessionId, onSession, question =>
    view ? buildScopedPrompt(view, null, question) : question,
  );

  // An analysis that a page asks for begins a conversation of its own.
  const request = useSyncExternalStore(agentScope.subscribe, () => agentScope.get().analysisRequest);
  const { ask } = chat;
  useEffect(() => {
    if (!request) return;
    // The request is not consumed yet: when the owner passes null as `sessionId`, the effect runs
    // again and asks.
    if (sessionId) {
      onSession(null);
      return;
    }
    // Consumed before asking, so that a later run of the effect does not ask twice.
    agentScope.consumeAnalysis(request.id);
    void ask(request.prompt, { prepared: true });
  }, [request, sessionId, onSession, ask]);

  return (
    <>
      <div className="flex items-center justify-between gap-2 py-1 pr-2 pl-4 text-[13px] text-muted-foreground">
        <span className="truncate">{view?.scope}</span>
        <Button size="sm" variant="ghost" disabled={!sessionId} onClick={() => onSession(null)}>
          <MessageSquarePlus aria-hidden />
          {t('sidebar.newChat')}
        </Button>
      </div>
      <AgentChat chat={chat} />
    </>
  );
}
