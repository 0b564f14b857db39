/*
 * Opens a browser window on a temporary profile folder and writes the error's text into its page.
 * The promise settles only after the window is gone and the folder removed, so a caller can wait
 * for it before ending the process.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { failureText } from '#common/failureText.ts';
import { Browser } from './browser.ts';

const STYLE =
  'margin: 32px; background: #0a0a0f; color: #e8e8ee; font: 14px/1.5 system-ui; white-space: pre-line; overflow-wrap: anywhere';

/** Runs in the page. */
const show = `async (text, style) => {
  if (document.readyState === 'loading') await new Promise(done => addEventListener('DOMContentLoaded', done));
  document.title = 'Tesvo';
  document.body.style = style;
  document.body.textContent = text;
}`;

/** Says in a window of its own why the program can't start, until the user closes it. */
export async function showFailure(error: unknown): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-failure-'));
  const browser = new Browser(folder, []);
  try {
    const page = await browser.openPage({ bounds: { width: 560, height: 260 }, background: '#0a0a0f' });
    const text = `Tesvo could not start.\n\n${failureText(error)}`;
    await page.hasDocument;
    // Both texts go in as JSON, so quotes and line breaks in an error can't break the script.
    await page.session.evaluate(`(${show})(${JSON.stringify(text)}, ${JSON.stringify(STYLE)})`);
    await page.gone;
  } finally {
    // The browser ends first, since it still uses the folder.
    await browser.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
