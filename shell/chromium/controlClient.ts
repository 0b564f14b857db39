import { connect, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { setTimeout as delay } from 'node:timers/promises';
import type { ControlCalls } from './control.ts';

type Answer<Name extends keyof ControlCalls> = Awaited<ReturnType<ControlCalls[Name]>>;

/** Waits up to `waitMs` for a program that listens at the address (TESVO_CONTROL). */
export async function connectControl(address: string, { waitMs = 0 } = {}): Promise<ControlClient> {
  const until = Date.now() + waitMs;
  for (;;) {
    try {
      const socket = await new Promise<Socket>((resolve, reject) => {
        const attempt = connect(address, () => resolve(attempt));
        attempt.once('error', reject);
      });
      return new ControlClient(socket);
    } catch (error) {
      if (Date.now() >= until) throw new Error(`No program listens at ${address}`, { cause: error });
      await delay(30);
    }
  }
}

/** Steers a running program as a person would, and looks at what it shows. */
export class ControlClient {
  readonly #socket: Socket;
  readonly #calls = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  #lastId = 0;
  #closed = false;

  constructor(socket: Socket) {
    this.#socket = socket;
    socket.on('close', () => {
      this.#closed = true;
      for (const call of this.#calls.values()) call.reject(new Error('The program has ended'));
      this.#calls.clear();
    });
    // The reader of lines hears the socket's errors and repeats them; a connection that breaks also closes.
    const lines = createInterface({ input: socket }).on('error', () => {});
    lines.on('line', line => {
      const { id, result, error } = JSON.parse(line) as { id: number; result?: unknown; error?: string };
      const call = this.#calls.get(id);
      this.#calls.delete(id);
      if (error === undefined) call?.resolve(result);
      else call?.reject(new Error(error));
    });
  }

  call<Name extends keyof ControlCalls>(
    method: Name,
    ...[params]: Parameters<ControlCalls[Name]>
  ): Promise<Answer<Name>> {
    if (this.#closed) return Promise.reject(new Error('The program has ended'));
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#calls.set(id, { resolve, reject });
      this.#socket.write(`${JSON.stringify({ id, method, params })}\n`);
    });
  }

  async evaluate<Value = unknown>(expression: string, view?: number): Promise<Value> {
    return (await this.call('evaluate', { expression, ...(view === undefined ? {} : { view }) })) as Value;
  }

  /** Waits until the expression is true in the page, which may load another document meanwhile, and answers its value. */
  async waitFor<Value = unknown>(expression: string, { timeoutMs = 30_000 } = {}): Promise<Value> {
    const until = Date.now() + timeoutMs;
    for (;;) {
      let problem: unknown;
      try {
        const value = await this.evaluate<Value>(expression);
        if (value) return value;
      } catch (error) {
        if (this.#closed) throw error;
        problem = error;
      }
      if (Date.now() > until) {
        throw new Error(`Waited ${timeoutMs} ms in vain for: ${expression}`, { cause: problem });
      }
      await delay(25);
    }
  }

  /** A PNG picture of the page. */
  async screenshot(): Promise<Buffer> {
    return Buffer.from(await this.call('screenshot'), 'base64');
  }

  /** Clicks the first visible element that matches and, if given, has the text. Waits for it to come and to stand still. */
  async click(selector: string, text?: string): Promise<void> {
    for (;;) {
      const { x, y } = await this.waitFor<{ x: number; y: number }>(
        `(${findPlace})(${JSON.stringify(selector)}, ${JSON.stringify(text ?? null)})`,
      );
      const mouse = (type: string, more = {}) => this.cdp('Input.dispatchMouseEvent', { type, x, y, ...more });
      await mouse('mouseMoved');
      // At once, so that the page has no time to move what is pressed from under the pointer.
      await Promise.all([
        mouse('mousePressed', { button: 'left', clickCount: 1, buttons: 1 }),
        mouse('mouseReleased', { button: 'left', clickCount: 1 }),
      ]);
      // A press that closes the window or opens another document has hit.
      const hasMissed = await this.evaluate<boolean>('window.hasMissed === true').catch(() => false);
      if (!hasMissed) return;
      // The next press mustn't look like the second one of a double click.
      await delay(600);
    }
  }

  /** Types into what has the focus. */
  async type(text: string): Promise<void> {
    await this.cdp('Input.insertText', { text });
  }

  /** Presses a key by its name, such as "Enter" or "Control+k". */
  async press(keys: string): Promise<void> {
    const names = keys.split(/\+(?=.)/);
    const key = names.pop()!;
    const modifiers = names.reduce((sum, name) => sum + ({ Alt: 1, Control: 2, Meta: 4, Shift: 8 }[name] ?? 0), 0);
    const single = key.length === 1;
    const code = single ? (/[a-z]/i.test(key) ? `Key${key.toUpperCase()}` : /\d/.test(key) ? `Digit${key}` : '') : key;
    const windowsVirtualKeyCode =
      KEY_CODES[key] ??
      (single ? key.toUpperCase().charCodeAt(0) : /^F\d+$/.test(key) ? 111 + Number(key.slice(1)) : 0);
    const text = single && !(modifiers & 7) ? key : key === 'Enter' ? '\r' : undefined;
    const event = { key, code, windowsVirtualKeyCode, modifiers };
    await this.cdp('Input.dispatchKeyEvent', {
      type: text ? 'keyDown' : 'rawKeyDown',
      ...event,
      ...(text ? { text } : {}),
    });
    await this.cdp('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
  }

  async cdp<Result = unknown>(method: string, params: Record<string, unknown> = {}): Promise<Result> {
    return (await this.call('cdp', { method, params })) as Result;
  }

  close(): void {
    this.#socket.destroy();
  }
}

const KEY_CODES: Record<string, number> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  ' ': 32,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Delete: 46,
};

/** Runs in the page. Null while the element isn't there, is moving, or is covered by another one. */
const findPlace = `async (selector, text) => {
  const found = [...document.querySelectorAll(selector)].find(element =>
    element.checkVisibility({ visibilityProperty: true }) && (text === null || element.textContent.trim() === text || element.getAttribute('aria-label') === text));
  // What lies under a screen that covers the window gives no answer yet.
  if (!found || found.closest('[inert]')) return null;
  found.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const before = found.getBoundingClientRect();
  await new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  const { left, top, width, height } = found.getBoundingClientRect();
  if (left !== before.left || top !== before.top || !width || !height) return null;
  const x = left + width / 2;
  const y = top + height / 2;
  const hit = document.elementFromPoint(x, y);
  if (!hit || !(found.contains(hit) || hit.contains(found))) return null;
  // What comes above may push the element away in the last moment: a press that misses it must press nothing else.
  window.pressGuard?.abort();
  const { signal } = (window.pressGuard = new AbortController());
  window.hasMissed = false;
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']) {
    window.addEventListener(type, event => {
      if (type === 'pointerdown') window.hasMissed = event.target !== hit && !found.contains(event.target);
      if (!window.hasMissed) return window.pressGuard.abort();
      event.preventDefault();
      event.stopImmediatePropagation();
    }, { capture: true, signal });
  }
  return { x, y };
}`;
