/*
 * Passes changes in a conversation and in the store shared by the page on to the optional
 * callbacks of a chat's props. Each report pairs an effect event, which calls the newest callback,
 * with an effect that depends on the reported values alone, so a callback that is a new function
 * on every render causes no further report.
 */
import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import type { AgentChatProps } from './AgentChatProps.ts';
import type { Conversation } from './conversation/Conversation.ts';
import { pageConversations } from './pageConversations.ts';
import { useConversation } from './useConversation.ts';

/** Tells the view around a chat what goes on. */
export function useChatReports(props: AgentChatProps, conversation: Conversation): void {
  const { subscribe, get } = pageConversations();
  const { running: runningSessions, endedRuns, limits } = useSyncExternalStore(subscribe, get);
  const isRunning = useConversation(conversation, 'live') !== null;
  const usage = useConversation(conversation, 'usage');
  const created = useConversation(conversation, 'created');

  const tellRunning = useEffectEvent(() => props.onRunningChange?.(isRunning));
  useEffect(() => tellRunning(), [isRunning]);

  const tellMeta = useEffectEvent(() => props.onMeta?.(usage, limits));
  useEffect(() => tellMeta(), [usage, limits]);

  const tellCreated = useEffectEvent(() => {
    // Another chat may show it because its own view chose it.
    if (created && !props.sessionId) props.onSessionCreated?.(created);
  });
  useEffect(() => tellCreated(), [created]);

  const tellSessions = useEffectEvent(() => props.onRunningSessionsChange?.([...runningSessions]));
  useEffect(() => tellSessions(), [runningSessions]);

  const tellActivity = useEffectEvent(() => props.onActivity?.());
  // Starts at the present value, so mounting reports no activity; only a later change of endedRuns
  // does.
  const heard = useRef(endedRuns);
  useEffect(() => {
    if (heard.current !== endedRuns) tellActivity();
    heard.current = endedRuns;
  }, [endedRuns]);
}
