/*
 * Starts two independent background jobs once an answer is complete: one names the chat, the other
 * fetches suggested questions. Both ask the session's own engine for a completion, and push the
 * outcome to the page.
 */
import { agent } from '#bridge/agent.ts';
import { push } from '../../handle.ts';
import { generateFollowups, type Surface } from '../dispatch/generateFollowups.ts';
import { generateTitle } from '../dispatch/generateTitle.ts';
import type { TurnParts } from './turnRunner.ts';

interface FinishedTurn {
  sessionId: string;
  prompt: string;
  answer: string;
  language: string;
  surface?: Surface;
  isFirstExchange: boolean;
}

/** Titles a new chat and proposes the next questions. Nobody waits for either, and a failure shows as neither. */
export function afterTurn(turn: FinishedTurn, parts: TurnParts, isLatest: () => boolean): void {
  const logFailure = (error: unknown) => console.warn('[agent] After a turn:', error);
  // Both jobs are async functions, so even an error thrown before their first `await` arrives here
  // as a rejection.
  if (turn.isFirstExchange) autoTitle(turn, parts).catch(logFailure);
  if (turn.answer.trim()) emitFollowups(turn, parts, isLatest).catch(logFailure);
}

async function autoTitle({ sessionId, prompt, language }: FinishedTurn, { chats, dispatch }: TurnParts): Promise<void> {
  const { engine } = chats.sessions.getSessionEngine(sessionId);
  const title = await generateTitle(dispatch.completeOnceOn, engine, prompt, language);
  // Without a title the chat keeps the one it has, and the page isn't told to refresh.
  if (!title) return;
  chats.sessions.setAutoTitle(sessionId, title);
  push(agent.onSessionsChanged);
}

async function emitFollowups(
  turn: FinishedTurn,
  { chats, dispatch }: TurnParts,
  isLatest: () => boolean,
): Promise<void> {
  const { sessionId } = turn;
  // Checked again after the wait, since another run may begin meanwhile.
  if (!isLatest()) return;
  push(agent.onFollowups, { sessionId, items: [], loading: true });
  const { engine } = chats.sessions.getSessionEngine(sessionId);
  // Caught here and not only by the caller, so that a failure still sends an empty list that ends
  // `loading`.
  const items = await generateFollowups(dispatch.completeOnceOn, engine, turn).catch((error: unknown) => {
    console.warn('[agent] No further questions could be proposed:', error);
    return [];
  });
  // A newer run brings its own.
  if (isLatest()) push(agent.onFollowups, { sessionId, items, loading: false });
}
