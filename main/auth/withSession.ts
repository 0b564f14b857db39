import type { Dispatcher } from 'undici';
import type { EngineToken } from '#bridge/auth.ts';
import { isRefusal, type RawAnswer, readEngineAnswer } from '../engine/fetchApi.ts';
import { endRefusedSession } from './endSession.ts';
import { refreshAccessToken } from './refreshSession.ts';
import { getToken } from './tokenStore.ts';

export interface SessionTarget {
  workspaceId: string;
  baseUrl: string;
  dispatcher: Dispatcher;
}

/**
 * Sends a request with the workspace's session. When the engine no longer takes it, it is renewed and the request sent
 * once more; a session that the engine refuses to renew ends, and the refusal stands.
 */
export async function withSession<Answer extends RawAnswer>(
  { workspaceId, baseUrl, dispatcher }: SessionTarget,
  send: (token: EngineToken | undefined) => Promise<Answer>,
): Promise<Answer> {
  const token = getToken(workspaceId);
  const answer = await send(token);
  if (answer.status !== 401) return answer;
  const renewed = token && (await refreshAccessToken(workspaceId, baseUrl, token, dispatcher));
  if (renewed) return send(renewed);
  if (token || isRefusal(readEngineAnswer(answer).data)) endRefusedSession(workspaceId, token);
  return answer;
}
