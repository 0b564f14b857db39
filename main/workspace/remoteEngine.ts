// What the host asks of an engine outside the ordinary requests: whether it is one, and who is signed in.
import type { Dispatcher } from 'undici';
import type { PlainResult } from '#bridge/results.ts';
import type { EngineUser, WorkspaceMeta } from '#bridge/workspace.ts';
import { RefreshFailedError, refreshAccessToken } from '../auth/refreshSession.ts';
import { clearToken, getToken } from '../auth/tokenStore.ts';
import { resolveBase } from '../engine/engineTarget.ts';
import {
  engineUrl,
  envelopeOf,
  fetchApi,
  MOST_BYTES_OF_OWN,
  normalizeBase,
  readAnswer,
  readBody,
  requestEngine,
} from '../engine/fetchApi.ts';
import { RedirectedError } from '../redirects.ts';
import { getDispatcher } from '../engine/transport/dispatchers.ts';
import { explainFailure } from '../engine/transport/routeErrors.ts';
import { getWorkspace, LOCAL_WORKSPACE } from './workspaceStore.ts';

const TEST_WITHIN_MS = 10_000;
const NOT_AN_ENGINE = 'This address is not a valid QAN service';

/** The dispatcher of a stored workspace; a direct one when there is none with that id. */
export const dispatcherFor = (workspaceId = ''): Promise<Dispatcher> =>
  getDispatcher(getWorkspace(workspaceId) ?? { ...LOCAL_WORKSPACE, id: '' });

/** Whether an engine answers at the address. */
export async function testConnection(address: string, dispatcher: Dispatcher): Promise<PlainResult> {
  try {
    const signal = AbortSignal.timeout(TEST_WITHIN_MS);
    const asked = engineUrl(address, '/v1/qan/site-info');
    const { response, url } = await requestEngine(dispatcher, asked, { method: 'GET', signal });
    const { statusCode: status } = response;
    const text = (await readBody(response.body, MOST_BYTES_OF_OWN)).toString();
    // Every call would make the detour, the first of them unencrypted.
    if (url.origin !== asked.origin) throw new RedirectedError(asked, url);
    if (status >= 500) return { ok: false, error: `Service error (HTTP ${status})` };
    const { code, data } = envelopeOf(readAnswer({ status, text }).data);
    const isEngine = status === 200 && !code && typeof data?.['isEnterprise'] === 'boolean';
    return isEngine ? { ok: true } : { ok: false, error: NOT_AN_ENGINE };
  } catch (error) {
    return { ok: false, error: explainFailure(error) };
  }
}

/** Whether the engine's web console shows its sign-in page. */
export async function testCorlaPage(address: string, dispatcher: Dispatcher): Promise<boolean> {
  try {
    const page = new URL(`${normalizeBase(address)}/desktop-login`);
    const signal = AbortSignal.timeout(TEST_WITHIN_MS);
    const response = await dispatcher.request({ origin: page.origin, path: page.pathname, method: 'GET', signal });
    await response.body.dump();
    return response.statusCode === 200 && !!response.headers['content-type']?.includes('text/html');
  } catch {
    return false;
  }
}

const readUser = (baseUrl: string, accessToken: string, dispatcher: Dispatcher, within: number) =>
  fetchApi(
    baseUrl,
    { method: 'GET', path: '/v1/qan/user', auth: true },
    accessToken,
    dispatcher,
    AbortSignal.timeout(within),
  );

/** The user who is signed in to a workspace. It fails when the workspace's route can't be built. */
export async function fetchWorkspaceMeta(workspaceId: string): Promise<WorkspaceMeta> {
  const workspace = getWorkspace(workspaceId);
  if (!workspace) return { user: null, error: 'workspace not found' };
  const { baseUrl, error: problem } = resolveBase(workspace);
  if (!baseUrl) return { user: null, error: problem };
  const dispatcher = await getDispatcher(workspace);
  const token = getToken(workspaceId);
  if (!token) return { user: null, needsLogin: true };

  try {
    let used = token;
    let answer = await readUser(baseUrl, token.accessToken, dispatcher, 15_000);
    if (answer.status === 401) {
      const renewed = await refreshAccessToken(workspaceId, baseUrl, token, dispatcher);
      if (renewed) {
        used = renewed;
        answer = await readUser(baseUrl, renewed.accessToken, dispatcher, 15_000);
      }
    }
    if (answer.status === 401) {
      // Engines on this machine are signed in again by the host. The user may have signed in anew meanwhile.
      if (workspace.type === 'remote' && getToken(workspaceId)?.accessToken === used.accessToken)
        clearToken(workspaceId);
      return { user: null, needsLogin: true };
    }
    const { code, data, error } = envelopeOf(answer.data);
    if (answer.status >= 400 || code) return { user: null, error: error?.message ?? `HTTP ${answer.status}` };
    return { user: (data?.['user'] as EngineUser | undefined) ?? null };
  } catch (error) {
    if (error instanceof RefreshFailedError) return { user: null, error: error.message };
    return { user: null, error: explainFailure(error) };
  }
}

/** Whether the engine takes a session that isn't stored yet. */
export async function validQanSession(workspaceId: string, accessToken: string): Promise<boolean> {
  try {
    const workspace = getWorkspace(workspaceId);
    if (!workspace?.baseUrl) return false;
    const dispatcher = await getDispatcher(workspace);
    const { status, data } = await readUser(workspace.baseUrl, accessToken, dispatcher, TEST_WITHIN_MS);
    const envelope = envelopeOf(data);
    const user = envelope.data?.['user'] as { id?: unknown } | undefined;
    return status === 200 && !envelope.code && typeof user?.id === 'string';
  } catch {
    return false;
  }
}
