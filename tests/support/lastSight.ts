// What the products of a test show at its end, for the report of a failure.
import { mkdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { ControlClient } from '#shell/chromium/controlClient.ts';

interface Sight {
  text: string;
  picture: Buffer;
}

/** A page that hangs has nothing to say. */
const PATIENCE = 5000;
/** In characters: a page may be a table of thousands. */
const LONGEST = 4000;
const running = new Set<ControlClient>();
let sights: Sight[] = [];

async function look(control: ControlClient): Promise<void> {
  const seen = Promise.all([control.evaluate<string>('document.body.innerText'), control.screenshot()]);
  const sight = await Promise.race([seen.catch(() => undefined), delay(PATIENCE, undefined, { ref: false })]);
  if (sight) sights.push({ text: sight[0], picture: sight[1] });
}

/** Remembers a product from now on; what it answers is called before the product ends. */
export function watch(control: ControlClient): () => Promise<void> {
  running.add(control);
  return async () => {
    if (running.delete(control)) await look(control);
  };
}

export function forgetSights(): void {
  sights = [];
}

/** The text of each page that the test has left, and where its picture lies. */
export async function describeSights(testName: string): Promise<string> {
  for (const control of running) await look(control);
  const folder = join(tmpdir(), 'tesvo-failed');
  mkdirSync(folder, { recursive: true });
  return sights
    .map(({ text, picture }, index) => {
      const file = join(folder, `${testName.replaceAll(/\W+/g, '-').slice(0, 80)}-${process.pid}-${index + 1}.png`);
      writeFileSync(file, picture);
      return `The page at the end of the test: ${file}\n${text.slice(0, LONGEST)}`;
    })
    .join('\n\n');
}
