/*
 * Checks the two directions of a sent prompt: the exact English text built for each kind of scope,
 * and that splitting such a text gives back the user's question and the attached file names. The
 * wording is compared line by line, so any change to it has to be made here too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { buildTextPreamble } from '../attachments/attachment.ts';
import { scopedPrompt } from './scopedPrompt.ts';
import { splitSentPrompt } from './sentPrompt.ts';

// Months count from 0, so this is 23 December 2026: November is over, while December still ends in
// the future and gets the "still running" note.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 11, 23, 9) }));
afterEach(() => void vi.useRealTimers());

const shop: HomeScope = { kind: 'account', id: 'acc-1', name: 'Shop', provider: 'AWS', period: '2026-11' };

test.each<[HomeScope, accounts: string, period: string]>([
  [
    { kind: 'all', period: '' },
    'all cloud accounts (cross-account, reporting currency)',
    'not fixed — infer from the question, default to the latest complete month',
  ],
  [shop, 'cloud account "Shop" (id acc-1, AWS) — query it with type=account and this id', '2026-11-01 ~ 2026-11-30'],
  [
    { kind: 'domain', id: 'd1', name: 'Retail', period: '2026-12' },
    'cost center "Retail" (id d1; a domain or one of its units — resolve with qan_domains / qan_units)',
    '2026-12-01 ~ 2026-12-31 (still running, partial)',
  ],
])('the agent is told what %o means', (scope, accounts, period) => {
  expect(scopedPrompt(scope, null, 'Why?').split('\n')).toEqual([
    '[Scope] Default for this question unless it names other accounts or periods — then follow the question.',
    `- Accounts: ${accounts}`,
    `- Period: ${period}`,
    '',
    '[Question]',
    'Why?',
  ]);
});

test('the chat shows the question alone, and the names of the files in front of it', () => {
  // Contains the question marker itself; the split must stop at the first one, or only "Really?"
  // would be left.
  const question = 'Why?\n\n[Question]\nReally?';
  const prompt = scopedPrompt(shop, { title: 'March', markdown: '# Costs\n- 1' }, question);
  expect(splitSentPrompt(prompt)).toMatchObject({ label: question, texts: [] });

  const texts = ['a.md', 'b.csv'];
  // The contents hold a `---` line of their own, so the first rule found needn't be the end of the
  // files.
  const preamble = buildTextPreamble(texts.map(name => ({ name, content: 'A\n\n---\n\nB' })));
  expect(splitSentPrompt(preamble + prompt)).toMatchObject({ label: question, texts });
  expect(splitSentPrompt(`${preamble}Why?`)).toEqual({ label: 'Why?', texts });
  expect(splitSentPrompt('[Scope] of this?')).toEqual({ label: '[Scope] of this?', texts: [] });
});
