/*
 * Checks the texts added to a prompt: the language named, the clock of the user's zone, and button
 * labels that the page really has. The locale files are read by a relative path, so the tests must
 * run from the folder that holds `renderer`.
 */
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { agentLanguageInstruction, currentTimePrompt, languageName } from './turnPrompts.ts';
import { WRITE_PROMPT } from './writePrompt.ts';

// "zh-tw" only needs its case put right. "zh-Hant-TW" has one part too many for the pattern, "qq"
// is well formed but has no name, and a blank is refused: all three end at the default.
test.each([
  ['en', 'English'],
  ['zh-tw', 'Traditional Chinese'],
  ['pt-BR', 'Brazilian Portuguese'],
  [undefined, 'Simplified Chinese'],
  ['zh-Hant-TW', 'Simplified Chinese'],
  ['qq', 'Simplified Chinese'],
  ['no language', 'Simplified Chinese'],
])('the interface language %s is %s', (locale, name) => {
  expect(languageName(locale)).toBe(name);
  expect(agentLanguageInstruction(locale)).toContain(`Reply in ${name} by default`);
});

test('the agent knows the time of the user, not of the world', () => {
  // Berlin is one hour ahead of UTC in December, so 18:05Z has to come out as 07:05 PM.
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect(currentTimePrompt(new Date('2026-12-21T18:05:00Z'))).toContain(
    '\n\n[Current time]\nIt is currently Monday, December 21, 2026 at 07:05 PM (Europe/Berlin).',
  );
  vi.unstubAllEnvs();
});

test('whoever is told how to allocate costs finds the buttons in the page', () => {
  const texts = ['nav', 'bills', 'vt'].map(name => readFileSync(`renderer/src/locales/zh/${name}.json`, 'utf8')).join();
  for (const label of ['成本分摊', '添加账号', '分摊方式', '按维度', '分摊到']) {
    expect(WRITE_PROMPT).toContain(`“${label}”`);
    // The straight quotes on both sides make the label a whole JSON string: a longer text that
    // merely contains it doesn't count.
    expect(texts).toContain(`"${label}"`);
  }
});
