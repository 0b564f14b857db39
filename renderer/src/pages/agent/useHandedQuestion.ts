import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { agentScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import type { AgentChatHandle } from './chat/AgentChatProps.ts';

/** Takes over what other pages hand to the agent: each begins a conversation of its own. */
export function useHandedQuestion(
  chat: RefObject<AgentChatHandle | null>,
  sessionId: string | null,
  onNewChat: () => void,
): void {
  const { handoff, report, prompt } = useAgentScope();
  const leaveOpenChat = useEffectEvent(() => {
    if (sessionId) onNewChat();
  });

  const seen = useRef<object>(undefined);
  useEffect(() => {
    const handed = handoff ?? report;
    if (!handed || seen.current === handed) return;
    // The page may come back while the report still waits for its question.
    seen.current = handed;
    leaveOpenChat();
  }, [handoff, report]);

  useEffect(() => {
    if (!prompt) return undefined;
    if (sessionId) {
      leaveOpenChat();
      return undefined;
    }
    // Once the new conversation and its scope are there.
    const soon = setTimeout(() => {
      chat.current?.send(prompt);
      agentScope.setPrompt(null);
    });
    return () => clearTimeout(soon);
  }, [chat, prompt, sessionId]);
}
