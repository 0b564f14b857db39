/*
 * Lets a browser session navigate to attachments served by a local HTTP server and checks where
 * the files end up. The callback given to `ViewBrowsers` parks each question in `questions`, so
 * the test plays the user and can look at the disk before it answers. The first download is given
 * a path, the second is refused with null.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { ViewBrowsers } from './viewBrowsers.ts';

test('a file from a page goes where the user says, and nowhere else', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-downloads-'));
  // The path without its slash becomes the suggested name: `/bill.csv` is offered as `bill.csv`.
  const site = createServer((request, response) => {
    response.setHeader('content-disposition', `attachment; filename="${request.url!.slice(1)}"`);
    response.end('new');
  });
  await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
  const base = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
  const questions: { name: string; answer: (place: string | null) => void }[] = [];
  const browsers = new ViewBrowsers(join(folder, 'views'), name => {
    const { promise, resolve } = Promise.withResolvers<string | null>();
    questions.push({ name, answer: resolve });
    return promise;
  });
  onTestFinished(async () => {
    await browsers.close();
    site.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  const { session } = await browsers.open('shop');
  const arriving = () => readdirSync(join(folder, 'views', 'shop', 'Arriving files'));
  const visit = (name: string) => session.tell('Page.navigate', { url: `${base}/${name}` });

  const place = join(folder, 'bill.csv');
  writeFileSync(place, 'old');
  visit('bill.csv');
  await expect.poll(() => questions.map(({ name }) => name)).toEqual(['bill.csv']);
  // The file has arrived while the question is still open, yet the chosen place must keep its old
  // content.
  await expect.poll(arriving).toHaveLength(1);
  expect(readFileSync(place, 'utf8')).toBe('old');
  questions[0]!.answer(place);
  await expect.poll(() => readFileSync(place, 'utf8')).toBe('new');

  visit('next.csv');
  await expect.poll(() => questions.map(({ name }) => name)).toEqual(['bill.csv', 'next.csv']);
  questions[1]!.answer(null);
  await expect.poll(arriving).toEqual([]);
  // The refused file has left nothing behind, neither beside the old one nor among the arriving
  // ones.
  expect(readdirSync(folder).sort()).toEqual(['bill.csv', 'views']);
});
