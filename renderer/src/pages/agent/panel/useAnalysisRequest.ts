import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { agentScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import type { AgentChatHandle } from '../chat/AgentChatProps.ts';

/**
 * Sends an analysis that a view has asked for, in a conversation of its own. `epoch` changes with every new chat. The
 * returned function tells whether a question is such a prompt, once for each: it describes its view itself, so no
 * context is added.
 */
export function useAnalysisRequest(
  chat: RefObject<AgentChatHandle | null>,
  epoch: number,
  onNewChat: () => void,
): (question: string) => boolean {
  const { analysisRequest } = useAgentScope();
  const handled = useRef(0);
  const waiting = useRef<string>(undefined);
  const direct = useRef<string>(undefined);
  const startNew = useEffectEvent(onNewChat);

  // Must run before the effect below: a new request has to wait for the next chat.
  useEffect(() => {
    if (waiting.current === undefined) return;
    direct.current = waiting.current;
    waiting.current = undefined;
    chat.current?.send(direct.current);
  }, [chat, epoch]);

  useEffect(() => {
    if (!analysisRequest || analysisRequest.id === handled.current) return;
    handled.current = analysisRequest.id;
    waiting.current = analysisRequest.prompt;
    startNew();
    agentScope.consumeAnalysis(analysisRequest.id);
  }, [analysisRequest]);

  return question => {
    if (question !== direct.current) return false;
    direct.current = undefined;
    return true;
  };
}
