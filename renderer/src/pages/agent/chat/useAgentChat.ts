/*
 * Runs the conversation behind a chat: it reads the stored messages, sends a question and follows
 * the events of its run until the stored answer can take over. Live runs are kept by session id,
 * so an answer goes on being gathered while another conversation is shown. A question passes
 * through ask, which creates a session if there is none, enters the run and sends it. The event
 * listener then feeds that run, and the done event reloads the messages before dropping it.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentPromptResponse, SessionMeta, StoredMessage } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { type AsyncData, useAsyncData } from '#page/api/useAsyncData.ts';
import { useToast } from '#page/components/useToast.tsx';
import { adoptRun, followRun, type LiveRun, type LiveRuns, startRun, withoutRun } from './liveRun.ts';

export interface AgentChatState {
  sessionId: string | null;
  stored: AsyncData<StoredMessage[]>;
  live: LiveRun | undefined;
  /** A question is on its way, or its answer is being written. */
  busy: boolean;
  draft: string;
  setDraft: (draft: string) => void;
  /** A prepared question is sent as it is. */
  ask: (question: string, options?: { prepared?: boolean }) => Promise<void>;
  stop: () => Promise<void>;
  /** Answers what the agent waits for; fails when that can't be delivered. */
  respond: (promptId: string, response: AgentPromptResponse) => Promise<void>;
}

/**
 * Shared by the query and both invalidations, which find the messages only while the keys are
 * built alike.
 */
const messagesKey = (sessionId: string | null) => ['agentMessages', sessionId];

/** One conversation, or with null a new one, which begins with its first question. */
export function useAgentChat(
  sessionId: string | null,
  onCreated: (session: SessionMeta) => void,
  /** Adds what the question is about. */
  prepare: (question: string) => string = question => question,
): AgentChatState {
  const { t, i18n } = useTranslation('agent');
  const toast = useToast();
  const cache = useQueryClient();
  const [runs, setRuns] = useState<LiveRuns>({});
  const [draft, setDraft] = useState('');
  const [starting, setStarting] = useState(false);
  // A ref beside the state: two calls of ask before the next render would both read starting as
  // false, while the ref already locks the second one out.
  const isStarting = useRef(false);
  const stored = useAsyncData(() => window.qan.agent.sessions.get(sessionId ?? ''), [sessionId], {
    queryKey: messagesKey(sessionId),
    enabled: sessionId !== null,
  });

  useEffect(
    () =>
      window.qan.agent.onEvent(event => {
        const { sessionId: id, runId } = event;
        if (event.type !== 'done') {
          setRuns(now => {
            // An event whose run isn't the one entered for its session, or that finds none there,
            // begins a new entry.
            const known = now[id];
            return { ...now, [id]: followRun(known?.runId === runId ? known : startRun(runId), event) };
          });
          return;
        }
        // The stored answer takes the place of the live one without a gap.
        void cache.invalidateQueries({ queryKey: messagesKey(id) }).finally(() => {
          // Done in finally, so a failed reload can't leave the chat busy.
          setRuns(now => withoutRun(now, id, runId));
        });
      }),
    [cache],
  );

  useEffect(() => {
    if (!sessionId) return;
    window.qan.agent.activeRun(sessionId).then(
      run => {
        // An entry that already has its question is kept; one begun by an event alone gives way to
        // the adopted run.
        if (run) setRuns(now => (now[sessionId]?.question ? now : { ...now, [sessionId]: adoptRun(run) }));
      },
      () => undefined, // The run's next event tells of it.
    );
  }, [sessionId]);

  const giveBack = (question: string, reason: string) => {
    toast.error(reason);
    // Text typed in the meantime wins over the question that failed.
    setDraft(now => now || question);
  };

  // The caller hears of a new session before the question is sent. In that call of ask sessionId
  // stays null, so what follows must use the returned id.
  const open = async (question: string) => {
    if (sessionId) return sessionId;
    const session = await window.qan.agent.sessions.create(question);
    onCreated(session);
    return session.id;
  };

  const ask: AgentChatState['ask'] = async (text, { prepared = false } = {}) => {
    const question = text.trim();
    if (!question || isStarting.current || (sessionId && runs[sessionId])) return;
    isStarting.current = true;
    setStarting(true);
    setDraft('');
    let id: string;
    try {
      id = await open(question);
    } catch (error) {
      giveBack(question, errorMessage(error) || t('chat.trace.createFailed'));
      return;
    } finally {
      isStarting.current = false;
      setStarting(false);
    }
    const prompt = prepared ? question : prepare(question);
    const runId = crypto.randomUUID();
    // Entered before sending, so that events arriving while the call is pending find the run
    // together with its question.
    setRuns(now => ({ ...now, [id]: startRun(runId, question) }));
    try {
      const result = await window.qan.agent.send({ runId, sessionId: id, prompt, language: i18n.language });
      // Any other failure is part of the conversation.
      if (result.ok || !['AI_DISABLED', 'AGENT_RUN_ACTIVE'].includes(result.error)) return;
      giveBack(question, t('chat.trace.sendFailed'));
    } catch (error) {
      giveBack(question, errorMessage(error) || t('chat.trace.sendFailed'));
    }
    // Only a refused or failed send gets here, and its run would otherwise keep the conversation
    // busy.
    setRuns(now => withoutRun(now, id, runId));
    await cache.invalidateQueries({ queryKey: messagesKey(id) });
  };

  const live = sessionId ? runs[sessionId] : undefined;
  const stop = async () => {
    if (live) await window.qan.agent.cancel(live.runId).catch((error: unknown) => toast.error(errorMessage(error)));
  };
  const respond = async (promptId: string, response: AgentPromptResponse) => {
    await window.qan.agent.respondPrompt(promptId, response);
    // The prompt disappears only after delivery; a rejection leaves it standing and reaches the
    // caller. The run may have ended during the wait, and then the map stays as it is.
    setRuns(now => {
      const run = sessionId ? now[sessionId] : undefined;
      if (!sessionId || !run) return now;
      return { ...now, [sessionId]: { ...run, prompts: run.prompts.filter(open => open.promptId !== promptId) } };
    });
  };
  return { sessionId, stored, live, busy: starting || live !== undefined, draft, setDraft, ask, stop, respond };
}
