// Signing in to a remote engine in the system's browser: an authorization code with PKCE, handed over on loopback.
import { createHash, randomBytes } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import type { EngineToken } from '#bridge/auth.ts';
import type { WebLoginResult, Workspace } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { desktop } from '../desktop.ts';
import { envelopeOf, fetchApi, normalizeBase } from '../engine/fetchApi.ts';
import { getDispatcher } from '../engine/transport/dispatchers.ts';
import { explainFailure } from '../engine/transport/routeErrors.ts';
import { validQanSession } from '../workspace/remoteEngine.ts';
import { getWorkspace } from '../workspace/workspaceStore.ts';
import { startBrowserBridge, type BrowserBridge } from './browserBridge.ts';
import { tokensOf } from './loginOrSignup.ts';
import { saveToken } from './tokenStore.ts';

const TIMEOUT_MS = 5 * 60_000;

/** The one sign-in under way. */
let activeLogin: { workspaceId: string; cancel(): void } | undefined;

const random = (bytes: number) => randomBytes(bytes).toString('base64url');

/** Cancels the sign-in under way when it is this workspace's. */
export function cancelWebLogin(workspaceId: string): void {
  if (activeLogin?.workspaceId === workspaceId) activeLogin.cancel();
}

export async function webLogin(workspaceId: string): Promise<WebLoginResult> {
  activeLogin?.cancel();
  const workspace = getWorkspace(workspaceId);
  if (workspace?.type !== 'remote' || !workspace.baseUrl) return { ok: false, error: 'not a remote workspace' };
  const consoleUrl = workspace.consoleUrl?.trim();
  if (!consoleUrl) return { ok: false, error: 'No web console address configured' };

  const login = new BrowserLogin(workspace, consoleUrl);
  activeLogin = { workspaceId, cancel: () => login.end({ ok: false, canceled: true }) };
  const mine = activeLogin;
  void login.start();
  const result = await login.result;
  if (activeLogin === mine) activeLogin = undefined;
  return result;
}

/**
 * Opens the workspace's web console in the user's browser. When the user has signed in there, the console calls a server
 * on this machine with a code, and that is exchanged for the session.
 */
class BrowserLogin {
  readonly result: Promise<WebLoginResult>;
  readonly #workspace: Workspace;
  readonly #consoleUrl: string;
  readonly #verifier = random(32);
  readonly #state = random(24);
  readonly #timer: NodeJS.Timeout;
  readonly #server = createServer((request, response) => {
    const url = URL.parse(request.url ?? '', 'http://127.0.0.1');
    const code = url?.searchParams.get('code');
    const isCallback =
      request.method === 'GET' && url?.pathname === '/callback' && url.searchParams.get('state') === this.#state;
    if (!isCallback || !code || this.#isExchanging) {
      response.writeHead(404).end();
      return;
    }
    this.#isExchanging = true;
    void this.#finish(code, response);
  });
  #bridge: BrowserBridge | undefined;
  #isExchanging = false;
  #hasEnded = false;
  #resolve!: (result: WebLoginResult) => void;

  constructor(workspace: Workspace, consoleUrl: string) {
    this.#workspace = workspace;
    this.#consoleUrl = consoleUrl;
    this.result = new Promise(resolve => (this.#resolve = resolve));
    this.#timer = setTimeout(() => this.end({ ok: false, error: 'timeout' }), TIMEOUT_MS);
  }

  /** The first ending counts. */
  end(result: WebLoginResult): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    clearTimeout(this.#timer);
    this.#server.close();
    this.#server.closeIdleConnections();
    this.#bridge?.close();
    this.#resolve(result);
  }

  async start(): Promise<void> {
    const failWith = (fallback: string) => (error: unknown) =>
      this.end({ ok: false, error: (error as Error).message || fallback });
    const ticket = random(32);
    try {
      // If the workspace's proxy can't be used, the sign-in fails here, before the browser opens.
      await getDispatcher(this.#workspace);
      if (isProxyActive(this.#workspace.proxy)) {
        const bridge = await startBrowserBridge(this.#consoleUrl, () => getDispatcher(this.#workspace), ticket);
        this.#bridge = bridge;
        if (this.#hasEnded) bridge.close();
      }
    } catch (error) {
      this.end({ ok: false, error: explainFailure(error) });
    }
    if (this.#hasEnded) return;

    this.#server.once('error', failWith('Could not start login callback'));
    this.#server.listen(0, '127.0.0.1', () => {
      const address = this.#server.address();
      if (!address || typeof address === 'string') {
        this.end({ ok: false, error: 'Could not start login callback' });
        return;
      }
      const page = URL.parse(`${normalizeBase(this.#bridge?.address ?? this.#consoleUrl)}/desktop-login`);
      if (!page || !/^https?:$/.test(page.protocol)) {
        this.end({ ok: false, error: 'Invalid Corla console URL' });
        return;
      }
      page.searchParams.set('port', String(address.port));
      page.searchParams.set('state', this.#state);
      page.searchParams.set('challenge', createHash('sha256').update(this.#verifier).digest('base64url'));
      if (this.#bridge) page.searchParams.set('__tesvo_ticket', ticket);
      desktop().openUrl(page.href).catch(failWith('Could not open browser'));
    });
  }

  async #finish(code: string, response: ServerResponse): Promise<void> {
    let result: WebLoginResult = { ok: true };
    try {
      const token = await this.#exchange(code);
      if (!(await validQanSession(this.#workspace.id, token.accessToken))) {
        throw new Error('The QAN session could not be verified');
      }
      if (!this.#hasEnded) saveToken(token, this.#workspace.id);
    } catch (error) {
      result = { ok: false, error: explainFailure(error) };
    }
    if (this.#hasEnded) {
      response.writeHead(410).end();
      return;
    }
    const text = result.ok ? 'Connected. You can return to Tesvo.' : 'Connection failed. Please retry from Tesvo.';
    const headers = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store', Connection: 'close' };
    response.writeHead(result.ok ? 200 : 400, headers);
    response.end(`<!doctype html><html lang="en"><meta charset="utf-8"><title>Tesvo</title><p>${text}</p></html>`);
    this.end(result);
  }

  async #exchange(code: string): Promise<EngineToken> {
    const request = {
      method: 'POST',
      path: '/v1/qan/desktop-login/exchange',
      body: { code, verifier: this.#verifier },
    } as const;
    const dispatcher = await getDispatcher(this.#workspace);
    const limit = AbortSignal.timeout(15_000);
    const { status, data } = await fetchApi(this.#workspace.baseUrl!, request, undefined, dispatcher, limit);
    const token = status === 200 ? tokensOf(envelopeOf(data)) : undefined;
    if (!token) throw new Error('QAN refused the login code');
    return token;
  }
}
