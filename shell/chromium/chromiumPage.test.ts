import { setImmediate as turn } from 'node:timers/promises';
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import type { ShellWindow } from '../index.ts';
import { ChromiumPage } from './chromiumPage.ts';
import { DevTools } from './devtools.ts';

interface Command {
  id: number;
  sessionId?: string;
  method: string;
  params: { arguments?: { value: string }[]; name?: string };
}

/** A page whose browser answers each command as `answer` says. */
async function openPage(answer: (command: Command) => { result: unknown } | { error: { message: string } }) {
  const toBrowser = new PassThrough();
  const fromBrowser = new PassThrough();
  const say = (message: object) => fromBrowser.write(`${JSON.stringify(message)}\0`);
  toBrowser.on('data', (chunk: Buffer) => {
    for (const text of chunk.toString().split('\0').filter(Boolean)) {
      const command = JSON.parse(text) as Command;
      say({ id: command.id, sessionId: command.sessionId, ...answer(command) });
    }
  });
  const devtools = new DevTools(toBrowser, fromBrowser);
  const target = {
    session: devtools.session('page'),
    browser: devtools.root,
    targetId: 'page',
    windowId: 1,
    gone: new Promise<void>(() => {}),
    hasDocument: Promise.resolve(),
  };
  const requests = new Map([['workspace:list', () => ['Local']]]);
  const page = new ChromiumPage({} as ShellWindow, Promise.resolve(target), { requests, messages: new Map() });
  await turn();
  const tell = (message: object) =>
    say({
      sessionId: 'page',
      method: 'Runtime.bindingCalled',
      params: {
        name: 'tesvoBridge',
        executionContextId: 3,
        payload: JSON.stringify({ bounds: [0, 0, 1, 1], ...message }),
      },
    });
  return { page, tell, say };
}

test.for(['Runtime.evaluate', 'Runtime.callFunctionOn'])(
  'a page gets its answer, also if the browser is still moving it when %s is sent',
  async lost => {
    const arrived: string[] = [];
    let isMoving = true;
    const { tell } = await openPage(({ method, params }) => {
      if (isMoving && method === lost) {
        isMoving = false;
        return { error: { message: 'Inspected target navigated or closed' } };
      }
      if (method === 'Runtime.callFunctionOn') arrived.push(params.arguments![0]!.value);
      return { result: method === 'Runtime.evaluate' ? { result: { objectId: 'receiver' } } : {} };
    });
    tell({ ready: true });
    tell({ id: 1, channel: 'workspace:list', args: [] });
    await expect.poll(() => arrived).toEqual(['{"id":1,"value":["Local"]}']);
  },
);

test('a page whose first word got lost in the move is heard, answered and shown all the same, once', async () => {
  let answers = 0;
  const { page, tell, say } = await openPage(({ method }) => {
    if (method === 'Runtime.callFunctionOn') answers += 1;
    return { result: method === 'Runtime.evaluate' ? { result: { objectId: 'receiver' } } : {} };
  });
  let shown = 0;
  page.onFirstPaint(() => (shown += 1));
  tell({ id: 1, channel: 'workspace:list', args: [] });
  say({ sessionId: 'page', method: 'Page.lifecycleEvent', params: { name: 'firstPaint', frameId: 'page' } });
  tell({ id: 2, channel: 'workspace:list', args: [] });
  await expect.poll(() => answers).toBe(2);
  expect(shown).toBe(1);
});
