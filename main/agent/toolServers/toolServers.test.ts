/*
 * Runs the bridge, the store of the user's servers and the launch configurations together, against
 * a fake shell and a local HTTP server that plays the engine. Before each test a workspace is
 * added and selected, its token saved and the bridge started, in that order, with the refusals
 * before each stage checked on the way. Requests then go over real HTTP to the bridge, and the
 * tests compare what the caller gets with what `engine.requests` recorded. Tests can replace
 * `answer` to change what the engine says.
 */
import { readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { McpServerConfig } from '#bridge/agent.ts';
import { workspace as channels } from '#bridge/workspace.ts';
import { saveToken } from '../../auth/tokenStore.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { startHttpServer, type Answering, type TestServer } from '../../testing/startHttpServer.ts';
import { registerWorkspaceIpc } from '../../workspace/registerWorkspaceIpc.ts';
import { setActiveWorkspaceId } from '../../workspace/workspaceStore.ts';
import { McpServerStore } from './mcpServerStore.ts';
import { QanBridge, type BridgeInfo } from './qanBridge.ts';
import { ToolServers } from './toolServers.ts';

type Transport = McpServerConfig['transport'];

let shell: ReturnType<typeof startFakeShell>;
let engine: TestServer;
let answer: Answering;
let bridge: BridgeInfo;
let developmentFile: string;
let own: McpServerStore;
let toolServers: ToolServers;

beforeEach(async () => {
  shell = startFakeShell();
  registerWorkspaceIpc();
  setActiveWorkspaceId('');
  answer = ({ path }) => ({ body: { code: 0, data: path } });
  // Looks `answer` up at each request, so a test that assigns another one later needs no new
  // server.
  engine = await startHttpServer(request => answer(request));
  developmentFile = join(shell.userData, 'qan-bridge.dev.json');
  const qanBridge = new QanBridge({ developmentFile });
  own = new McpServerStore(join(shell.userData, 'agent'), shell.secrets);
  toolServers = new ToolServers(qanBridge, own);
  expect(toolServers.buildQanMcpConfig()).toEqual({ error: 'Select a workspace' });
  const { id } = await shell.ask(channels.add, { name: 'Remote', baseUrl: engine.url });
  await shell.ask(channels.setActive, id);
  saveToken({ accessToken: 'user-token', refreshToken: 'refresh' }, id);
  expect(toolServers.buildQanMcpConfig()).toEqual({ error: 'Qan bridge not ready' });
  bridge = await qanBridge.ensureQanBridge();
  // A second call gets the promise of the first, so address and secret stay the same and no second
  // server starts.
  expect(await qanBridge.ensureQanBridge()).toEqual(bridge);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await engine.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});

/**
 * The given headers are spread last, so an `authorization` among them replaces the valid secret.
 */
const ask = (method: string, path: string, body?: string, headers: Record<string, string> = {}) =>
  fetch(bridge.baseUrl + path, { method, body, headers: { authorization: `Bearer ${bridge.secret}`, ...headers } });

test('the bridge adds the user’s token, and passes on nothing but the grant', async () => {
  const grant = { 'x-rbac-access-id': 'grant', 'x-other': 'other' };
  const response = await ask('POST', '/v1/qan/prov/bills?a=1', '{"month":"2026-12"}', grant);
  expect(await response.json()).toEqual({ code: 0, data: '/v1/qan/prov/bills?a=1' });
  const [request] = engine.requests;
  expect(request).toMatchObject({ body: '{"month":"2026-12"}', headers: { authorization: 'Bearer user-token' } });
  expect(request!.headers).toMatchObject({ 'x-rbac-access-id': 'grant' });
  expect(request!.headers).not.toHaveProperty('x-other');
  expect(JSON.parse(readFileSync(developmentFile, 'utf8'))).toEqual(bridge);
  // The file holds the secret, so only its owner may read or write it. Windows has no such mode
  // bits to compare.
  if (process.platform !== 'win32') expect(statSync(developmentFile).mode & 0o777).toBe(0o600);
});

// The quotes that `JSON.stringify` adds count too: 1,048,574 letters make exactly 1,048,576 bytes,
// which pass, and one letter more is refused. `bill//override` fits the pattern for questions and
// is stopped by its double slash, while `clean%2Doverdue` is recognised only because the path is
// decoded first. `%zz` can't be decoded, and that error becomes a 502.
test.each([
  { case: 'no secret', headers: { authorization: '' }, status: 401 },
  { case: 'a longer secret', more: 'x', status: 401 },
  { case: 'another method', method: 'DELETE', status: 405 },
  { case: 'a path outside the API', path: '/rk/v1/alive', status: 405 },
  { case: 'a body that is no JSON', method: 'POST', body: '{', status: 502 },
  { case: 'a full mebibyte', method: 'POST', body: JSON.stringify('a'.repeat(1024 * 1024 - 2)), status: 200 },
  { case: 'one byte more', method: 'POST', body: JSON.stringify('a'.repeat(1024 * 1024 - 1)), status: 502 },
  { case: 'a write', method: 'POST', path: '/v1/qan/prov/account/a', status: 403 },
  { case: 'a write beside questions', method: 'POST', path: '/v1/qan/prov/account/a/bill//override', status: 403 },
  { case: 'a removal of jobs', path: '/v1/qan/job/clean%2Doverdue?overdueInDays=1', status: 403 },
  { case: 'a path that says nothing', path: '/v1/qan/prov/account/%zz/bills', method: 'POST', status: 502 },
  { case: 'a grant to somebody', method: 'POST', path: '/v1/qan/rbac/users', status: 403 },
])('$case: $status', async ({ method = 'GET', path = '/v1/qan/prov/bills', body, headers, more, status }) => {
  // The table is built before any bridge runs, so the longer secret can only be put together here.
  // Without `headers` or `more`, `ask` sends the valid one.
  const given = more ? { authorization: `Bearer ${bridge.secret}${more}` } : headers;
  expect((await ask(method, path, body, given)).status).toBe(status);
  // Whatever the bridge refuses must not reach the engine, not even a body that fails to parse.
  expect(engine.requests).toHaveLength(status === 200 ? 1 : 0);
});

test('a run reads the workspace in which it was begun, whichever is selected later', async () => {
  // Built while the first workspace is selected, so this secret is tied to that workspace's id.
  // `bridge.secret` belongs to the empty id and follows the selection.
  const run = { authorization: `Bearer ${toolServers.buildQanMcpConfig().config!.env['QAN_ACCESS_TOKEN']}` };
  const other = await startHttpServer(() => ({ body: { code: 0, data: 'other' } }));
  const { id } = await shell.ask(channels.add, { name: 'Other', baseUrl: other.url });
  await shell.ask(channels.setActive, id);
  const path = '/v1/qan/prov/account';
  expect(await (await ask('GET', path, undefined, run)).json()).toEqual({ code: 0, data: path });
  expect(engine.requests[0]!.headers.authorization).toBe('Bearer user-token');

  // Whoever starts a tool server by hand sees what the window shows.
  expect(await (await ask('GET', path)).json()).toEqual({ code: 0, data: 'other' });
  // No token was saved for the second workspace, so its request carries none, and the first one's
  // token doesn't leak into it.
  expect(other.requests.map(({ headers }) => headers.authorization)).toEqual([undefined]);
  await other.stop();
});

test('dots do not lead out of the API', async () => {
  // `fetch` would resolve `%2e%2e` before sending. `request` sends the path as written, so it
  // begins with `/v1/` and only turns into `/rk/secret` when the bridge parses it.
  const { request } = await import('node:http');
  const status = await new Promise(resolve => {
    const { port } = new URL(bridge.baseUrl);
    const headers = { authorization: `Bearer ${bridge.secret}` };
    request({ port, path: '/v1/%2e%2e/rk/secret', headers }, response => resolve(response.statusCode)).end();
  });
  expect(status).toBe(405);
});

test('a file arrives as the engine made it', async () => {
  // These bytes aren't valid UTF-8, so a detour through a string would change them.
  const body = Buffer.from([0, 255, 128]);
  const type = { 'content-type': 'application/x-sheet', 'content-disposition': 'attachment; filename="bill.xlsx"' };
  answer = () => ({ headers: type, body });
  const response = await ask('POST', '/v1/qan/prov/bill/excel', '{}');
  expect(Buffer.from(await response.arrayBuffer())).toEqual(body);
  expect(Object.fromEntries(response.headers)).toMatchObject(type);
});

test('a tool server knows the bridge, and nothing else of the host', () => {
  vi.stubEnv('SOME_API_KEY', 'secret');
  // An entry path counts only if it exists, so this file stands in for the server's script.
  vi.stubEnv('QAN_MCP_ENTRY', import.meta.filename);
  const { config } = toolServers.buildQanMcpConfig();
  expect(config).toMatchObject({ command: process.execPath, args: [import.meta.filename] });
  expect(config!.env).toMatchObject({ QAN_API_URL: bridge.baseUrl, QAN_ACCESS_TOKEN: expect.any(String) });
  expect(JSON.stringify(config)).not.toMatch(/user-token|SOME_API_KEY/);
});

test('the user’s servers get names of their own, and complete ones alone are offered', () => {
  // `PATH` is also among the variables taken from the host, so the result shows that the user's
  // value wins.
  const stdio: Transport = { kind: 'stdio', command: 'run', args: [], env: { PATH: '/own' } };
  const http = { kind: 'http' as const, url: 'https://tools.example', headers: { authorization: 'secret' } };
  const save = (name: string, transport: Transport) => own.saveMcpConfig({ name, enabled: true, transport });
  const wiki = save(' My  Wiki! ', http);
  const names = [
    wiki,
    save('知识库', stdio),
    save('工单', http),
    save('qan', stdio),
    save('empty', { ...http, url: '' }),
  ];
  // Names without a Latin letter or digit fall back to `mcp`, so the second of them becomes
  // `mcp_2`. `qan` is reserved, which makes it `qan_2` though no other saved server has that name.
  expect(names.map(({ name }) => name)).toEqual(['my_wiki', 'mcp', 'mcp_2', 'qan_2', 'empty']);
  // A record doesn't compete with itself for its name, so saving it again gives `my_wiki` and not
  // `my_wiki_2`.
  expect(own.saveMcpConfig({ ...wiki, name: 'My wiki' })).toEqual(wiki);
  own.setMcpEnabled(names[2]!.id, false);
  own.removeMcpConfig(names[3]!.id);

  // A new store on the same folder proves that the changes were written. `mcp_2` is switched off,
  // `qan_2` removed, and `empty` has no URL, so two servers remain.
  const reopened = new ToolServers(new QanBridge(), new McpServerStore(join(shell.userData, 'agent'), shell.secrets));
  expect(reopened.buildUserMcpServers()).toEqual({
    servers: {
      my_wiki: { type: 'http', url: http.url, headers: http.headers },
      mcp: { type: 'stdio', command: 'run', args: [], env: expect.objectContaining({ PATH: '/own' }) },
    },
    toolGlobs: ['mcp__my_wiki__*', 'mcp__mcp__*'],
  });
  // Needs the running bridge, unlike the user's servers alone, because the list begins with `qan`.
  const { servers } = toolServers.buildCodexMcpServers();
  expect(servers?.map(({ name }) => name)).toEqual(['qan', 'ui', 'my_wiki', 'mcp']);
  expect(servers?.[0]).toMatchObject({ env: { QAN_EXPORT_FOLDER: join(shell.userData, 'agent', 'exports') } });
});
