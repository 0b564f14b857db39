import { expect, test, vi } from 'vitest';
import { agentLanguageInstruction, currentTimePrompt, languageName } from './turnPrompts.ts';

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
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect(currentTimePrompt(new Date('2026-12-21T18:05:00Z'))).toContain(
    '\n\n[Current time]\nIt is currently Monday, December 21, 2026 at 07:05 PM (Europe/Berlin).',
  );
  vi.unstubAllEnvs();
});
