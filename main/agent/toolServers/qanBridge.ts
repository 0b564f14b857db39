import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { isQanReadDownload, proxyApiReadDownload, proxyApiRequest } from '../../engine/apiProxy.ts';
import { writeJson } from '../../files.ts';
import { readAtMost } from '../../readAtMost.ts';
import { isQuestion } from './isQuestion.ts';

const PASS_HEADERS = ['x-rbac-access-id'];
const MAX_BODY = 1024 * 1024;

export interface BridgeInfo {
  baseUrl: string;
  /** Proves a tool server to the bridge. */
  secret: string;
}

/** Whether a request's target lies in the engine's API, whatever dots it holds. */
const isEnginePath = (target: string) =>
  target.startsWith('/v1/') &&
  URL.canParse(target, 'http://engine') &&
  new URL(target, 'http://engine').pathname.startsWith('/v1/');

const newSecret = () => randomBytes(24).toString('hex');

/**
 * The agent's way to the bills: a small server on this machine that hands the tool servers' questions to the engine.
 * They know its address and a secret, never the user's token.
 */
export class QanBridge {
  /**
   * A secret for each workspace, by its id, so that an answer that began in one can't read another. "" is the selected
   * one.
   */
  readonly #secrets = new Map([['', newSecret()]]);
  readonly #developmentFile: string | undefined;
  #starting: Promise<BridgeInfo> | undefined;
  #info: BridgeInfo | undefined;

  /** `developmentFile`: where address and secret are written for tool servers that a developer starts by hand. */
  constructor({ developmentFile }: { developmentFile?: string } = {}) {
    this.#developmentFile = developmentFile;
  }

  /** Starts the bridge unless it runs, and answers when it listens. After a failure the next call tries again. */
  ensureQanBridge(): Promise<BridgeInfo> {
    return (this.#starting ??= this.#start().catch((error: unknown) => {
      this.#starting = undefined;
      throw error;
    }));
  }

  /** Null until the bridge listens. */
  qanBridgeInfo(workspaceId = ''): BridgeInfo | null {
    const secret = this.#secrets.get(workspaceId) ?? newSecret();
    this.#secrets.set(workspaceId, secret);
    return this.#info ? { ...this.#info, secret } : null;
  }

  async #start(): Promise<BridgeInfo> {
    const server = createServer((request, response) => void this.#answer(request, response));
    server.listen(0, '127.0.0.1');
    await once(server, 'listening');
    // It lives as long as the host, and doesn't keep it alive.
    server.unref();
    const info = {
      baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
      secret: this.#secrets.get('')!,
    };
    if (this.#developmentFile) writeJson(this.#developmentFile, info);
    this.#info = info;
    return info;
  }

  /** The workspace that a caller's secret opens. */
  #openedBy({ authorization = '' }: IncomingMessage['headers']): string | undefined {
    const given = Buffer.from(authorization);
    return [...this.#secrets.keys()].find(workspaceId => {
      const expected = Buffer.from(`Bearer ${this.#secrets.get(workspaceId)}`);
      return given.length === expected.length && timingSafeEqual(given, expected);
    });
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = '', url = '', headers } = request;
    const workspaceId = this.#openedBy(headers);
    if (workspaceId === undefined) return void response.writeHead(401).end();
    if ((method !== 'GET' && method !== 'POST') || !isEnginePath(url)) return void response.writeHead(405).end();
    const refuse = (status: number, message: string) =>
      response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify({ error: { message } }));
    const gone = new AbortController();
    response.on('close', () => gone.abort());
    try {
      if (!isQuestion(method, url)) return void refuse(403, 'The agent can read the data but not change it');
      const body = await bodyOf(request);
      const asked: Forwarded = {
        method,
        path: url,
        headers: passedOn(headers),
        body,
        workspaceId: workspaceId || undefined,
      };
      await forward(asked, response, gone);
    } catch (error) {
      refuse(502, (error as Error).message);
    }
  }
}

async function bodyOf(request: IncomingMessage): Promise<string> {
  if (request.method !== 'POST') return '';
  const body = await readAtMost(MAX_BODY, request.iterator({ destroyOnReturn: false }));
  if (body) return body.toString();
  // The sender hears of it only once it has said all.
  request.resume();
  throw new Error('body too large');
}

function passedOn(headers: IncomingMessage['headers']): Record<string, string> {
  return Object.fromEntries(PASS_HEADERS.flatMap(name => (headers[name] ? [[name, String(headers[name])]] : [])));
}

interface Forwarded {
  method: 'GET' | 'POST';
  path: string;
  headers: Record<string, string>;
  body: string;
  /** Undefined: the selected one. */
  workspaceId: string | undefined;
}

async function forward(asked: Forwarded, response: ServerResponse, gone: AbortController) {
  const { method, path, headers, body, workspaceId } = asked;
  if (isQanReadDownload(method, path)) {
    const file = await proxyApiReadDownload(method, path, body, headers, workspaceId);
    const disposition = file.disposition ? { 'Content-Disposition': file.disposition } : {};
    response.writeHead(file.status, { 'Content-Type': file.type, ...disposition }).end(file.body);
    return;
  }
  const { status, data } = await proxyApiRequest(
    {
      method,
      path,
      headers,
      body: body ? (JSON.parse(body) as unknown) : undefined,
      auth: true,
      mutation: false,
    },
    gone.signal,
    workspaceId,
  );
  response.writeHead(status, { 'Content-Type': 'application/json' });
  response.end(typeof data === 'string' ? data : JSON.stringify(data));
}
