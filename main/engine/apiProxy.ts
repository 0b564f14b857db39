// Every engine call of the page, the reports and the agent goes through here.
import type { ApiRequest, ApiResponse } from '#bridge/api.ts';
import type { EngineToken } from '#bridge/auth.ts';
import type { Workspace } from '#bridge/workspace.ts';
import { isMutation } from '#common/isMutation.ts';
import { isWorkspaceReadOnly } from '#common/workspaceRules.ts';
import { JsonText, LARGE_TEXT } from '#shell/index.ts';
import { endRefusedSession } from '../auth/endSession.ts';
import { RefreshFailedError } from '../auth/refreshSession.ts';
import { getToken } from '../auth/tokenStore.ts';
import { withSession, type SessionTarget } from '../auth/withSession.ts';
import { resolveTarget } from './engineTarget.ts';
import {
  BadPathError,
  beginsAsEnvelope,
  envelopeOf,
  isWebPage,
  NOT_THE_ENGINE,
  OwnFault,
  readAnswer,
  readEngineAnswer,
  receiveInMemory,
  sendApiRequest,
  TooLargeError,
  type RawAnswer,
  type Transfer,
} from './fetchApi.ts';
import { RedirectedError } from '../redirects.ts';
import { getDispatcher, retryRefusedRoute } from './transport/dispatchers.ts';
import { RouteRefusedError } from './transport/routeErrors.ts';

const REMOTE_READONLY_STATUS = 423;
const REMOTE_READONLY_CODE = 'REMOTE_READONLY';
const BREAKER_COOLDOWN_MS = 15_000;

const QAN_USER_DISABLED = 2014;
const QAN_PASSWORD_CHANGE_REQUIRED = 2017;
const SESSION_ENDING = /"code"\s*:\s*(?:2014|2017)\b/;

const failure = (status: number, message: string): ApiResponse => ({ status, data: { error: { message } } });

const UNREACHABLE = 'Unable to connect to the remote workspace (check your network / proxy)';
const unreachable = failure(503, UNREACHABLE);

/**
 * Remote engines to which no connection could be made, each with the time by `performance.now()` until which its requests
 * fail at once without another try. An entry stays until the engine answers again. Engines of this machine have none: they
 * refuse at once, and waiting would only make a short failure longer.
 */
const breaker = new Map<string, number>();
/** A workspace gets a new chance with every change of its address or route. */
const breakerKey = ({ id, proxy }: Workspace, baseUrl: string) => `${id}:${baseUrl}:${JSON.stringify(proxy ?? null)}`;

/** The user asks again: what has failed so far no longer counts. */
export function tryAnew(workspaceId: string): void {
  retryRefusedRoute(workspaceId);
  for (const key of breaker.keys()) if (key.startsWith(`${workspaceId}:`)) breaker.set(key, 0);
}

/** An outage is logged once, with its cause. */
function noteOutage(key: string, error: unknown, cooldown: number): void {
  if (!breaker.has(key)) console.warn('[remote] The engine is out of reach:', error);
  breaker.set(key, performance.now() + cooldown);
}

/** Whether the connection had been made and then broke. */
function isLostConnection(error: unknown): boolean {
  const { code, syscall } = error as NodeJS.ErrnoException;
  return code === 'UND_ERR_SOCKET' || syscall === 'read' || syscall === 'write';
}

function readOnlyBlocked(workspace: Workspace, request: ApiRequest): ApiResponse | undefined {
  if (!isWorkspaceReadOnly(workspace) || !isMutation(request)) return undefined;
  const error = { message: 'remote workspace is read-only' };
  return { status: REMOTE_READONLY_STATUS, data: { code: REMOTE_READONLY_CODE, error } };
}

function codeOf(error: unknown): string {
  // SSH numbers its errors.
  const { code } = error as { code?: unknown };
  return typeof code === 'string' ? code : '';
}

/** Engines that run on this machine. */
const OWN_ENGINES = { local: 'The local engine', shared: 'The shared team engine' };

export function networkErrorResponse(error: unknown, type: Workspace['type'] = 'remote'): ApiResponse {
  if (error instanceof RouteRefusedError || error instanceof RedirectedError) return failure(503, error.message);
  if (error instanceof TooLargeError) return failure(502, `${error.message}. Choose a shorter time or fewer groups.`);
  const { name, message } = error as Error;
  const isLate = /^(?:Timeout|Abort)Error$/.test(name) || codeOf(error).includes('TIMEOUT') || /timeout/i.test(message);
  const remote = isLate ? 'Timed out connecting to the remote workspace' : UNREACHABLE;
  const own = isLate ? 'took too long to answer' : 'does not answer';
  return failure(503, type === 'remote' ? remote : `${OWN_ENGINES[type]} ${own}`);
}

const sizeOf = (pieces: Uint8Array[]) => pieces.reduce((sum, { length }) => sum + length, 0);

/** Whether the engine ended the session with its answer, which says nothing else then. */
function endsSession({ status, pieces }: RawAnswer): boolean {
  if (sizeOf(pieces) > LARGE_TEXT) return false;
  const text = Buffer.concat(pieces).toString();
  if (!SESSION_ENDING.test(text)) return false;
  const { code } = envelopeOf(readAnswer({ status, text }).data);
  return code === QAN_USER_DISABLED || code === QAN_PASSWORD_CHANGE_REQUIRED;
}

const inMemory: Transfer<RawAnswer> = { receive: receiveInMemory };

/** The engine's answer unread, or the proxy's own. Only faults of this machine are thrown. */
export async function exchange<Answer extends RawAnswer>(
  request: ApiRequest,
  transfer: Transfer<Answer>,
  { signal, workspaceId }: { signal?: AbortSignal | undefined; workspaceId?: string | undefined } = {},
): Promise<Answer | ApiResponse> {
  const { workspace, baseUrl, error: problem } = resolveTarget(workspaceId);
  const blocked = readOnlyBlocked(workspace, request);
  if (blocked) return blocked;
  if (!baseUrl) return failure(503, problem!);
  const key = breakerKey(workspace, baseUrl);
  if ((breaker.get(key) ?? 0) > performance.now()) return unreachable;

  for (let isRepeated = false; ; isRepeated = true) {
    try {
      const dispatcher = await getDispatcher(workspace);
      const target = { workspaceId: workspace.id, baseUrl, dispatcher };
      const answer = await sendWithSession(target, request, transfer, signal);
      breaker.delete(key);
      return answer;
    } catch (error) {
      if (error instanceof OwnFault) throw error;
      if (signal?.aborted) return failure(499, 'Request cancelled');
      if (error instanceof BadPathError) return failure(400, error.message);
      if (error instanceof RefreshFailedError) return failure(503, error.message);
      // The engine may close an idle connection just as a request goes out.
      if (!isRepeated && request.method === 'GET' && isLostConnection(error)) continue;
      // An engine that took too long, sent too much or a redirect, or whose connection broke off can be reached: only
      // other failures count as an outage.
      const hasAnswered = error instanceof RedirectedError || error instanceof TooLargeError;
      const isThere =
        hasAnswered || isLostConnection(error) || /^UND_ERR_(?:HEADERS|BODY)_TIMEOUT$/.test(codeOf(error));
      if (!isThere && workspace.type === 'remote')
        noteOutage(key, error, error instanceof RouteRefusedError ? 0 : BREAKER_COOLDOWN_MS);
      return networkErrorResponse(error, workspace.type);
    }
  }
}

async function sendWithSession<Answer extends RawAnswer>(
  target: SessionTarget,
  request: ApiRequest,
  transfer: Transfer<Answer>,
  signal: AbortSignal | undefined,
): Promise<Answer> {
  const { workspaceId, baseUrl, dispatcher } = target;
  const send = (token?: EngineToken) =>
    sendApiRequest(baseUrl, request, token?.accessToken, dispatcher, signal, transfer);
  if (!request.auth) return send();
  let used: EngineToken | undefined;
  const sendNoting = (token?: EngineToken) => send((used = token));
  const answer = await (request.path === '/v1/qan/refresh-token'
    ? sendNoting(getToken(workspaceId))
    : withSession(target, sendNoting));
  if (endsSession(answer)) endRefusedSession(workspaceId, used);
  return answer;
}

/** As `proxyApiRequest`, for the page: a large answer is handed on as the engine wrote it. */
export async function answerPage(request: ApiRequest, signal?: AbortSignal): Promise<ApiResponse> {
  const answer = await exchange(request, inMemory, { signal });
  if (!('pieces' in answer)) return answer;
  const { status, pieces, type } = answer;
  if (!type.includes('json') || sizeOf(pieces) < LARGE_TEXT || !beginsAsEnvelope(pieces))
    return readEngineAnswer(answer, isMutation(request));
  // The text of an ApiResponse, which the page parses.
  return new JsonText([`{"status":${status},"data":`, ...pieces, '}']) as unknown as ApiResponse;
}

/** Sends a call to the engine of the selected workspace or of another. It never fails: every outcome is an answer. */
export async function proxyApiRequest(
  request: ApiRequest,
  signal?: AbortSignal,
  workspaceId?: string,
): Promise<ApiResponse> {
  const answer = await exchange(request, inMemory, { signal, workspaceId });
  return 'pieces' in answer ? readEngineAnswer(answer, isMutation(request)) : answer;
}

const ID = '[^/]+';
/** Routes whose answer is a file. */
const FILE_ROUTES = [
  `GET /v1/qan/prov/account/${ID}/(?:bill|usage)/excel`,
  `GET /v1/qan/domain/${ID}/download`,
  `GET /v1/qan/domain/${ID}/ruleset/${ID}/download`,
  'POST /v1/qan/prov/bill/excel',
  `POST /v1/qan/domain/${ID}/bill/excel`,
  'POST /v1/qan/shared/bill/excel',
  `POST /v1/qan/prov/account/${ID}/bills/untagged-resource-csv`,
];
const FILE_ROUTE = new RegExp(`^(?:${FILE_ROUTES.join('|')})$`);

export const isQanReadDownload = (method: string, path: string): boolean =>
  FILE_ROUTE.test(`${method} ${path.replace(/\?.*$/s, '')}`);

export interface DownloadAnswer {
  status: number;
  type: string;
  disposition?: string | undefined;
  body: Buffer;
}

/** Fetches a file from the engine of the selected workspace or of another. */
export async function proxyApiReadDownload(
  method: 'GET' | 'POST',
  path: string,
  body: string,
  headers: Record<string, string>,
  workspaceId?: string,
): Promise<DownloadAnswer> {
  if (!isQanReadDownload(method, path)) throw new Error('Unsupported read download route');
  const own = ({ status, data }: ApiResponse): DownloadAnswer => ({
    status,
    type: 'application/json',
    body: Buffer.from(JSON.stringify(data)),
  });
  const request = { method, path, headers, auth: true, ...(body && { body: JSON.parse(body) as unknown }) };
  const answer = await exchange(request, inMemory, { workspaceId });
  if (!('pieces' in answer)) return own(answer);
  if (answer.status === 401) return own(failure(401, 'Session expired'));
  const content = Buffer.concat(answer.pieces);
  const isForeign = answer.status < 400 && isWebPage(answer.type, content.toString('utf8', 0, 100));
  return isForeign ? own(failure(503, NOT_THE_ENGINE)) : { ...answer, body: content };
}
