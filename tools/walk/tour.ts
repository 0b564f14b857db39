import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { transformWithOxc } from 'vite';
import type { ApiRequest } from '#bridge/api.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { clockOf } from '#tests/support/clockOf.ts';
import { startProduct } from '#tests/support/product.ts';
import { askEngine, enterLocalWorkspace, openRoute, settled } from '#tests/support/steer.ts';
import type { Opened, OpenedRow, Sight } from './Sight.ts';

const READER = join(import.meta.dirname, 'page', 'reader.ts');

/** A running product whose views are looked at one after the other. */
export interface Tour extends AsyncDisposable {
  control: ControlClient;
  ask: <Data>(method: ApiRequest['method'], path: string, body?: unknown) => Promise<Data>;
  /** Sets the interface's language. */
  speak(language: string): Promise<void>;
  open(path: string): Promise<Sight>;
  /** Presses what has this text or name, the first or, with -1, the last; undefined where there is none. */
  press(text: string, place?: number): Promise<Sight | undefined>;
  /** Looks into the details of the first table's row at that place. */
  openRow(place: number): Promise<OpenedRow | undefined>;
  /** Reads what the first element that matches opens: a dialog, or something below it. */
  openIn(selector: string): Promise<Opened | undefined>;
  /** The address that a table's button of this text opens in a tab of its own. */
  follow(text: string): Promise<string | undefined>;
  /** Saves the bill on the screen with what the form proposes; undefined where that isn't offered. */
  download(): Promise<Buffer | undefined>;
  /** What the agent is asked when the view on the screen is to be analysed. */
  analysis(): Promise<string | undefined>;
  /** What the agent is told of the view on the screen, from the first analysis on. */
  agentContext(): Promise<ViewContext | undefined>;
}

/** Under which circumstances the views are looked at. */
export interface Setting {
  today: string;
  timeZone: string;
  /** The day of the last bills, if today has none yet. */
  billed?: string;
  /** The beginning of the engine's paths that fail. */
  failing?: string;
}

export async function startTour({ today, timeZone, billed = today, failing }: Setting): Promise<Tour> {
  const { code } = await transformWithOxc(readFileSync(READER, 'utf8'), READER);
  const product = await startProduct({
    env: {
      TESVO_DEMO_TODAY: billed,
      TZ: timeZone,
      // The host's clock alone: the engine has its own day.
      NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(`delete process.env.NODE_OPTIONS;${clockOf(today)}`)}`,
      ...(failing && { TESVO_DEMO_FAULTS: JSON.stringify([{ path: `/v1/qan/${failing}`, status: 500 }]) }),
    },
  });
  const { control } = product;
  await control.cdp('Page.addScriptToEvaluateOnNewDocument', {
    source: `if (window === top) {
      ${clockOf(today)}
      // The reader runs as a script, not as a module.
      (() => { ${code.replace('export {};', '')} })();
    }`,
  });
  await enterLocalWorkspace(control);
  await openRoute(control, '/', { language: 'en' });
  await settled(control);
  const size = { width: 1920, height: 1600, deviceScaleFactor: 1, mobile: false };
  await control.cdp('Emulation.setDeviceMetricsOverride', size);
  const call = <Value>(name: string, ...given: unknown[]) =>
    control.evaluate<Value>(`walk.${name}(${given.map(value => JSON.stringify(value)).join()})`);
  const ask = async <Data>(method: ApiRequest['method'], path: string, body?: unknown) => {
    const request = { method, path: `/v1/qan/${path}`, body, auth: true, mutation: true };
    const data = await askEngine<Data | undefined>(control, request);
    if (data === undefined) throw new Error(`The engine refuses ${method} ${path}`);
    return data;
  };
  const fileDialog = async () => {
    for (;;) {
      const [dialog] = await control.call('dialogs');
      if (dialog) return dialog;
      await setTimeout(30);
    }
  };
  return {
    control,
    ask,
    async speak(language) {
      await openRoute(control, '/', { language });
      await settled(control);
    },
    open: path => call('open', path),
    press: async (text, place = 0) => ((await call('press', text, place)) ? call('read') : undefined),
    openRow: async place => (await call<OpenedRow | null>('openRow', place)) ?? undefined,
    openIn: async selector => (await call<Opened | null>('openIn', selector)) ?? undefined,
    follow: async text => (await call<string | null>('follow', text)) ?? undefined,
    async download() {
      if (!(await call('press', 'Download bill data', 0))) return undefined;
      await call('press', 'Download', 0);
      const { proposed } = await fileDialog();
      await control.press('Enter');
      await control.waitFor("document.querySelector('[data-dialog-content]').textContent.includes('Saved to')");
      const file = readFileSync(proposed);
      rmSync(proposed);
      await call('press', 'Close', 0);
      return file;
    },
    analysis: async () => (await call<string | null>('analysis')) ?? undefined,
    agentContext: async () => (await call<ViewContext | null>('agentContext')) ?? undefined,
    [Symbol.asyncDispose]: () => product[Symbol.asyncDispose](),
  };
}
