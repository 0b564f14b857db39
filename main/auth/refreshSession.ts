import type { Dispatcher } from 'undici';
import type { EngineToken } from '#bridge/auth.ts';
import { envelopeOf, fetchApi, isRefusal, NOT_THE_ENGINE } from '../engine/fetchApi.ts';
import { getToken, saveToken } from './tokenStore.ts';

/** The engine neither renewed the session nor refused it, so the session stays. */
export class RefreshFailedError extends Error {}

/** One refresh at a time for each workspace: an engine may let a refresh token count only once. */
const running = new Map<string, Promise<EngineToken | undefined>>();

/**
 * Renews a workspace's session that the engine no longer takes. Answers the new one, or undefined when the engine
 * refuses; network errors and failures of the engine are thrown.
 */
export function refreshAccessToken(
  workspaceId: string,
  baseUrl: string,
  refused: EngineToken,
  dispatcher: Dispatcher,
): Promise<EngineToken | undefined> {
  // Another request may have renewed it meanwhile.
  const stored = getToken(workspaceId);
  if (!stored || stored.accessToken !== refused.accessToken) return Promise.resolve(stored);
  let refresh = running.get(workspaceId);
  if (!refresh) {
    refresh = requestTokens(workspaceId, baseUrl, stored, dispatcher).finally(() => running.delete(workspaceId));
    running.set(workspaceId, refresh);
  }
  return refresh;
}

async function requestTokens(
  workspaceId: string,
  baseUrl: string,
  { accessToken, refreshToken }: EngineToken,
  dispatcher: Dispatcher,
): Promise<EngineToken | undefined> {
  const request = { method: 'POST', path: '/v1/qan/refresh-token', body: { refreshToken } } as const;
  const { status, data } = await fetchApi(baseUrl, request, undefined, dispatcher, AbortSignal.timeout(15_000));
  const { code, data: tokens, error } = envelopeOf(data);
  const renewed = tokens?.['accessToken'];
  if (status === 200 && !code && typeof renewed === 'string' && renewed) {
    const next = tokens?.['refreshToken'];
    const token = { accessToken: renewed, refreshToken: typeof next === 'string' && next ? next : refreshToken };
    // The user may have signed out, or in anew, while the engine answered.
    if (getToken(workspaceId)?.accessToken !== accessToken) return getToken(workspaceId);
    saveToken(token, workspaceId);
    return token;
  }
  // "Too many requests" and "took too long" say nothing of the session.
  if (isRefusal(data) && status < 500 && status !== 408 && status !== 429) return undefined;
  if (error?.message === NOT_THE_ENGINE) throw new RefreshFailedError(NOT_THE_ENGINE);
  throw new RefreshFailedError(`The engine could not renew the session (${error?.message || `HTTP ${status}`})`);
}
