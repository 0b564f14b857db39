/*
 * Drives exports, downloads and uploads from the page's channels down to a test HTTP server and
 * checks what reaches the disk, the dialogs and the server. Each test gets a new fake shell and a
 * signed-in, active workspace that points to the server. A test sets "answer" to decide the
 * server's replies and "shell.pick" to decide which path a dialog yields, then reads
 * "shell.dialogs" and "engine.requests" to see what happened. The table of headers and the
 * standstill test call the functions beneath directly instead.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { setTimeout as delay } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { Agent } from 'undici';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { account } from '#bridge/account.ts';
import { bills } from '#bridge/bills.ts';
import { workspace as channels } from '#bridge/workspace.ts';
import { getToken, saveToken } from '../../auth/tokenStore.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { listen } from '../../testing/listen.ts';
import { startHttpServer, type Answering, type TestServer } from '../../testing/startHttpServer.ts';
import { registerWorkspaceIpc } from '../../workspace/registerWorkspaceIpc.ts';
import { receiveInMemory, sendApiRequest } from '../fetchApi.ts';
import { registerApiProxyIpc } from '../registerApiProxyIpc.ts';
import { parseDispositionFilename } from './dispositionFilename.ts';

let shell: ReturnType<typeof startFakeShell>;
let engine: TestServer;
let answer: Answering;
let id: string;

beforeEach(async () => {
  shell = startFakeShell();
  registerApiProxyIpc();
  registerWorkspaceIpc();
  // The wrapper looks "answer" up at each request, so a test can replace it between two calls.
  // Passing the variable itself would hand over its value at this moment.
  engine = await startHttpServer(request => answer(request));
  ({ id } = await shell.ask(channels.add, { name: 'Remote', baseUrl: engine.url, readOnly: false }));
  await shell.ask(channels.setActive, id);
  // Gives the workspace a session, which the upload test sees as "Bearer access" and the download
  // from elsewhere must not show.
  saveToken({ accessToken: 'access', refreshToken: 'refresh' }, id);
  // The folder must exist before anything is saved into it; the first export test relies on
  // "missing" not being there.
  mkdirSync(join(shell.userData, 'downloads'));
});
afterEach(async () => {
  await engine.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});

// The extended form wins over the plain one wherever it stands. "100%.csv" can't be decoded and
// stays as sent. "50%20.csv" stays too, because in the plain form only escapes from %80 upwards
// count as a sign of encoding. In the last row, %E2%80%AE is the character that turns the reading
// direction and %07 a control character; both vanish, which leaves "billvsc.exe" with its real
// ending in sight.
test.each([
  [undefined, ''],
  ["attachment; filename*=UTF-8''%E8%B4%A6%E5%8D%95.xlsx", '账单.xlsx'],
  [`attachment; filename="plain.xlsx"; filename*=utf-8''better.xlsx`, 'better.xlsx'],
  ["attachment; filename*=UTF-8''100%.csv", '100%.csv'],
  ['attachment; FileName="a; b.csv"', 'a; b.csv'],
  ['attachment; filename=plain.csv; size=3', 'plain.csv'],
  ['attachment; filename=%E8%B4%A6%E5%8D%95.xlsx', '账单.xlsx'],
  ['attachment; filename="50%20.csv"', '50%20.csv'],
  // As the client reads what was sent in UTF-8, and in the older way.
  [`attachment; filename="${Buffer.from('账单 Büro.xlsx').toString('latin1')}"`, '账单 Büro.xlsx'],
  ['attachment; filename="Büro.xlsx"', 'Büro.xlsx'],
  ['attachment; filename="../../.bashrc"', '.bashrc'],
  ["attachment; filename*=UTF-8''..%5C..%5Cevil.exe", 'evil.exe'],
  ['attachment; filename="accounts 09:30.yaml"', 'accounts 09-30.yaml'],
  // Shown as "billexe.csv".
  ["attachment; filename*=UTF-8''bill%E2%80%AEvsc%07.exe", 'billvsc.exe'],
])('%s proposes "%s"', (header, name) => {
  expect(parseDispositionFilename(header)).toBe(name);
});

test('an export is written only where the user says, once it has arrived', async () => {
  const target = join(shell.userData, 'downloads', 'out.yaml');
  writeFileSync(target, 'old');
  answer = () => {
    // Nobody has been asked yet.
    expect(shell.dialogs).toEqual([]);
    return { headers: { 'content-disposition': 'attachment; filename="all.yaml"' }, body: 'accounts: []' };
  };
  // Nothing has been picked yet, so the dialog counts as canceled.
  expect(await shell.ask(account.exportYaml)).toEqual({ ok: false, canceled: true });
  expect(shell.dialogs).toMatchObject([{ title: 'Export cloud accounts', defaultPath: 'all.yaml' }]);
  // The record is emptied so that later checks see only the dialogs opened from here on.
  shell.dialogs.length = 0;
  shell.pick = target;
  expect(await shell.ask(account.exportYaml)).toEqual({ ok: true, filePath: target });
  expect(readFileSync(target, 'utf8')).toBe('accounts: []');
  // However large, and whatever its sender calls it.
  answer = () => ({ body: 'accounts: []\n'.repeat(100_000) });
  expect(await shell.ask(account.exportYaml)).toMatchObject({ ok: true });
  // The line has 13 bytes with its line break, and 13 times 100,000 is 1,300,000: nothing was cut
  // off or added.
  expect(statSync(target).size).toBe(1_300_000);

  shell.dialogs.length = 0;
  answer = () => ({ status: 500, body: '' });
  const params = { method: 'POST', path: '/v1/qan/shared/bill/excel', body: {}, defaultFilename: 'a.CSV' } as const;
  expect(await shell.ask(bills.exportBillExcel, params)).toEqual({ ok: false, error: 'Export failed (HTTP 500)' });
  // A refusal with status 200: only the look into the JSON keeps it from being saved as a file.
  answer = () => ({ body: { code: 5, error: { message: 'No such month' } } });
  expect(await shell.ask(bills.exportBillExcel, params)).toEqual({ ok: false, error: 'No such month' });
  answer = () => ({ body: { code: 0 } });
  expect(await shell.ask(bills.exportBillExcel, params)).toEqual({ ok: false, error: 'The engine sent no file' });
  answer = () => ({ body: 'a,b' });
  // The answer is a proper file this time, and the write to the chosen place fails.
  shell.pick = join(shell.userData, 'missing', 'a.csv');
  expect(await shell.ask(bills.exportBillExcel, params)).toMatchObject({
    ok: false,
    error: expect.stringContaining('ENOENT'),
  });
  // Of the four exports since the record was emptied, only the last opened a dialog. The
  // upper-case ending still finds the CSV filter.
  expect(shell.dialogs).toMatchObject([{ defaultPath: 'a.CSV', filters: [{ name: 'CSV' }, { name: 'All files' }] }]);
  expect(readdirSync(join(shell.userData, 'downloads'))).toEqual(['out.yaml']);
  // What was received on the way is gone after canceled, refused and failed exports as well as
  // after good ones.
  expect(readdirSync(join(shell.userData, 'transfers'))).toEqual([]);

  // The cleanup after the test stops the server again, so stop has to bear a second call.
  await engine.stop();
  const error = expect.stringContaining('Unable to connect');
  expect(await shell.ask(account.exportYaml)).toEqual({ ok: false, error });
});

test('an export outlives a connection that died unnoticed, and notices that the user was disabled', async () => {
  const isReused = new WeakSet<Socket>();
  const server = createServer((request, response) => {
    // The first request on a connection is answered, and a second on the same one is cut off
    // without a word, as when a kept connection has died. The second export must therefore be sent
    // again on a new connection to succeed.
    if (isReused.has(request.socket)) return void request.socket.destroy();
    isReused.add(request.socket);
    return void response.end('accounts: []');
  });
  await shell.ask(channels.update, id, { baseUrl: `http://127.0.0.1:${await listen(server)}` });
  shell.pick = join(shell.userData, 'downloads', 'out.yaml');
  for (const _ of [1, 2]) {
    expect(await shell.ask(account.exportYaml)).toMatchObject({ ok: true });
    // The client takes a connection again a moment after its answer.
    await delay(50);
  }
  // Kept connections would otherwise hold the server open after close.
  server.closeAllConnections();
  server.close();

  await shell.ask(channels.update, id, { baseUrl: engine.url });
  // A session must be there at this point, or the check that it is gone would prove nothing.
  saveToken({ accessToken: 'access', refreshToken: 'refresh' }, id);
  // The refusal comes with status 200, so the code in the body has to end the session.
  answer = () => ({ body: { code: 2014, error: { message: 'This account is disabled' } } });
  expect(await shell.ask(account.exportYaml)).toEqual({ ok: false, error: 'This account is disabled' });
  expect(getToken(id)).toBeUndefined();
});

// Each case gets past a simpler check: a page labelled as plain bytes that starts with a line
// break, JSON that isn't the engine's envelope, and a page that starts with a comment instead of a
// doctype.
test.each([
  { page: '\n<!doctype html><form>Sign in', type: 'application/octet-stream' },
  { page: '{"status":"ok"}', type: 'application/json' },
  { page: '<!-- Portal --><script>location = "/login"</script>', type: 'text/html; charset=utf-8' },
])('$page on the way is neither the file nor the word that one has arrived', async ({ page, type }) => {
  const target = join(shell.userData, 'downloads', 'bill.zip');
  writeFileSync(target, 'old');
  shell.pick = target;
  answer = () => ({ body: page, headers: { 'content-type': type } });
  const notTheEngine = { ok: false, error: expect.stringContaining('sign-in page or a proxy') };
  expect(await shell.ask(account.exportYaml)).toEqual(notTheEngine);
  // JSON is left out, since a foreign address may well serve it as the file.
  if (type !== 'application/json')
    expect(await shell.ask(bills.downloadExternalFile, { url: engine.url })).toMatchObject({ ok: false });
  // Here the picked path is the file to send. The same answer must not pass for a successful
  // upload either.
  expect(await shell.ask(bills.uploadRawBill, 'a')).toEqual(notTheEngine);
  expect(readFileSync(target, 'utf8')).toBe('old');
});

// No path is picked, so both exports end as canceled. Only the requests matter here.
test("the untagged resources of another user's account are listed under the grant", async () => {
  answer = () => ({ body: 'id' });
  const body = { tagKey: 'env' };
  await shell.ask(bills.exportUntaggedCsv, { accountId: 'acc/1', body, rbacAccessId: 'g1' });
  await shell.ask(bills.exportUntaggedCsv, { accountId: 'acc/1', body });
  const path = '/v1/qan/prov/account/acc%2F1/bills/untagged-resource-csv';
  expect(engine.requests).toMatchObject([{ path, headers: { 'x-rbac-access-id': 'g1' } }, { path }]);
  // The match above would overlook an extra header, so its absence is checked on its own.
  expect(engine.requests[1]!.headers).not.toHaveProperty('x-rbac-access-id');
});

test('a file elsewhere is fetched without the session', async () => {
  answer = () => ({ body: 'zip' });
  shell.pick = join(shell.userData, 'downloads', 'bill.zip');
  expect(await shell.ask(bills.downloadExternalFile, { url: `${engine.url}/bucket/x?sign=1` })).toMatchObject({
    ok: true,
  });
  expect(engine.requests[0]).toMatchObject({ path: '/bucket/x?sign=1' });
  // The workspace does have a session, so a missing header means that it was held back.
  expect(engine.requests[0]!.headers.authorization).toBeUndefined();
  expect(await shell.ask(bills.downloadExternalFile, { url: '' })).toEqual({
    ok: false,
    error: 'Download URL is empty',
  });

  // Unpacked on the way, or as it lies there.
  const packed = gzipSync('a,b');
  // The server sends the same packed bytes twice. Declared as an encoding they are unpacked on
  // arrival, and ".gz" would be wrong; declared as they are, they stay packed and keep it. The
  // colon becomes a dash in both.
  for (const [encoding, proposed] of [
    ['gzip', '09-30 bill.csv'],
    ['identity', '09-30 bill.csv.gz'],
  ] as const) {
    answer = () => ({ headers: { 'content-encoding': encoding }, body: packed });
    shell.dialogs.length = 0;
    await shell.ask(bills.downloadExternalFile, { url: `${engine.url}/x`, defaultFilename: '09:30 bill.csv.gz' });
    expect(shell.dialogs).toMatchObject([{ defaultPath: proposed }]);
  }
});

test('an upload is one form part, sent again after a refresh', async () => {
  const file = join(shell.userData, 'a "b".csv');
  writeFileSync(file, 'x'.repeat(300_000));
  shell.pick = file;
  let refused = true;
  // The old token gets a 401 and the refresh hands out "new", so three requests arrive: upload,
  // refresh, upload. The middle one is skipped below.
  answer = ({ path, headers }) => {
    if (path.endsWith('refresh-token')) return { body: { code: 0, data: { accessToken: 'new' } } };
    refused = headers.authorization === 'Bearer access';
    return refused ? { status: 401 } : { body: { code: 0 } };
  };
  expect(await shell.ask(bills.uploadRawBill, 'acc/1')).toEqual({ ok: true, fileName: 'a "b".csv' });
  const [first, , second] = engine.requests;
  // The same body twice means that the file was read anew from its start and the boundary stayed
  // the same.
  expect(second).toMatchObject({ path: '/v1/qan/prov/account/acc%2F1/raw/file', body: first!.body });
  expect(second!.headers['content-length']).toBe(String(Buffer.byteLength(second!.body)));
  // Quotes in the file's name are sent as %22, as a bare one would end the quoted value early.
  expect(second!.body).toMatch(
    /^------QanUpload[\da-f]+\r\nContent-Disposition: form-data; name="file"; filename="a %22b%22.csv"\r\nContent-Type: application\/octet-stream\r\n\r\nx{300000}\r\n------QanUpload[\da-f]+--\r\n$/,
  );
  const total = 300_000;
  // The amount never goes back, although the file is sent twice: 262,144 of 300,000 bytes, then
  // all of them, then only the wait for the engine.
  expect(shell.page.pushed(bills.onUploadProgress)).toEqual([
    { accountId: 'acc/1', loaded: 262_144, total, processing: false },
    { accountId: 'acc/1', loaded: total, total, processing: false },
    { accountId: 'acc/1', loaded: total, total, processing: true },
    { accountId: 'acc/1', loaded: total, total, processing: true },
  ]);

  answer = () => ({ body: { code: 1 } });
  expect(await shell.ask(bills.uploadRawBill, 'a')).toEqual({ ok: false, error: 'Upload failed (code 1)' });
  await shell.ask(channels.update, id, { readOnly: true });
  shell.dialogs.length = 0;
  expect(await shell.ask(bills.uploadRawBill, 'a')).toEqual({ ok: false, error: 'remote workspace is read-only' });
  // The refusal comes before the user is asked for a file.
  expect(shell.dialogs).toEqual([]);
});

test('only a transfer that stands still is given up', async () => {
  answer = () => ({ body: { code: 0 } });
  const send = (pauses: number[]) =>
    sendApiRequest(engine.url, { method: 'POST', path: '/v1/qan/file' }, undefined, new Agent(), undefined, {
      content: moved => ({
        headers: {},
        body: Readable.from(
          (async function* () {
            for (const pause of pauses) {
              await delay(pause);
              // Reports progress just before each piece; the time limit is measured between such
              // reports.
              moved();
              yield 'x';
            }
          })(),
        ),
      }),
      mostStillMs: 300,
      receive: receiveInMemory,
    });
  // Ten pauses of 60 ms take 600 ms, twice the limit of 300, yet no single one comes near it.
  expect(await send(Array.from({ length: 10 }, () => 60))).toMatchObject({ status: 200 });
  // The second piece would come after 1000 ms, so the limit strikes while waiting for it.
  await expect(send([0, 1000])).rejects.toThrow('standstill');
});

test('500 MB go through without filling the memory', async () => {
  const size = 500 * 1024 * 1024;
  let received = 0;
  const sink = createServer((request, response) => {
    // Only the length is kept: the server shares this process, and storing the pieces would spoil
    // the measurement.
    request.on('data', (chunk: Buffer) => (received += chunk.length));
    request.on('end', () => response.end('{"code":0}'));
  });
  const port = await listen(sink);
  await shell.ask(channels.update, id, { baseUrl: `http://127.0.0.1:${port}` });
  const file = join(shell.userData, 'large.zip');
  writeFileSync(file, '');
  // Extends the empty file to 524,288,000 zero bytes without building them in memory.
  truncateSync(file, size);
  shell.pick = file;

  const before = process.memoryUsage.rss();
  let peak = before;
  // A sample every 20 ms catches a peak that would be over by the end of the upload.
  const timer = setInterval(() => (peak = Math.max(peak, process.memoryUsage.rss())), 20);
  expect(await shell.ask(bills.uploadRawBill, 'a')).toMatchObject({ ok: true });
  clearInterval(timer);
  sink.close();
  // More than the file's size, because the form's own lines surround it.
  expect(received).toBeGreaterThan(size);
  // How much of it waits to be collected is chance.
  expect(peak - before).toBeLessThan(size / 2);
  // Progress must be thinned out: one message for each 64 KiB would make 8000.
  expect(shell.page.pushed(bills.onUploadProgress).length).toBeLessThanOrEqual(102);
});
