/*
 * Reads files through `tesvo:` addresses from a temporary page folder, with a file beside it that
 * must stay out of reach.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { readPageFile } from './readPageFile.ts';

/**
 * The space and the `#` would change meaning if the folder were parsed as part of an address.
 */
const folder = mkdtempSync(join(tmpdir(), 'tesvo page #1 '));
mkdirSync(join(folder, 'page'));
writeFileSync(join(folder, 'secret.json'), '{}');
writeFileSync(join(folder, 'page', 'main.js'), 'run()');
afterAll(() => rmSync(folder, { recursive: true }));

// `..%2f` survives URL parsing and becomes `../` on decoding, whereas `%2e%2e` is already resolved
// by the parser.
test.each([
  { path: '/main.js?identity=ann', content: 'run()' },
  { path: '/..%2fsecret.json', content: undefined },
  { path: '/%2e%2e%2fsecret.json', content: undefined },
  { path: '/none.js', content: undefined },
  { path: '/', content: undefined },
])('$path holds $content', async ({ path, content }) => {
  const file = await readPageFile(join(folder, 'page'), `tesvo://app${path}`);
  expect(file?.content.toString()).toBe(content);
});
