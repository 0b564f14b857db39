import { readFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import { startProduct } from '#tests/support/product.ts';
import { enterLocalWorkspace, openRoute } from '#tests/support/steer.ts';
import type { OpenedRow, Sight } from './Sight.ts';

const reader = stripTypeScriptTypes(readFileSync(join(import.meta.dirname, 'page', 'reader.ts'), 'utf8'));

/** A running product whose views are looked at one after the other. */
export interface Tour extends AsyncDisposable {
  open(path: string): Promise<Sight>;
  /** Presses what has this text or name, the first or, with -1, the last; undefined where there is none. */
  press(text: string, place?: number): Promise<Sight | undefined>;
  /** Looks into the details of the first table's row at that place. */
  openRow(place: number): Promise<OpenedRow | undefined>;
}

export async function startTour(today: string, timeZone?: string): Promise<Tour> {
  const product = await startProduct({ env: { TESVO_DEMO_TODAY: today, ...(timeZone && { TZ: timeZone }) } });
  const { control } = product;
  const noon = `new Date('${today}T12:00:00').getTime()`;
  await control.cdp('Page.addScriptToEvaluateOnNewDocument', {
    source: `if (window === top) {
      const [Clock, started] = [Date, Date.now()];
      const now = () => Clock.now() - started + ${noon};
      window.Date = class extends Clock {
        constructor(...args) { super(...(args.length ? args : [now()])); }
        static now = now;
      };
    }`,
  });
  await enterLocalWorkspace(control);
  await openRoute(control, '/', { language: 'en' });
  await control.cdp('Emulation.setDeviceMetricsOverride', {
    width: 1920,
    height: 1600,
    deviceScaleFactor: 1,
    mobile: false,
  });
  await control.evaluate(`(() => { ${reader} })()`);
  return {
    open: path => control.evaluate<Sight>(`walk.open(${JSON.stringify(path)})`),
    async press(text, place = 0) {
      const pressed = await control.evaluate<boolean>(`walk.press(${JSON.stringify(text)}, ${place})`);
      return pressed ? control.evaluate<Sight>('walk.read()') : undefined;
    },
    openRow: async place => (await control.evaluate<OpenedRow | null>(`walk.openRow(${place})`)) ?? undefined,
    [Symbol.asyncDispose]: () => product[Symbol.asyncDispose](),
  };
}
