import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { agentScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import type { AgentChatHandle } from '../chat/AgentChatProps.ts';

/**
 * Has an analysis that a view asks for begin a conversation of its own; `epoch` tells one chat from the next. Answers
 * whether a question is such a prompt, once for each: it describes its view by itself.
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

  // Before the request is taken over: the chat that is there by then isn't the one to ask.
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
