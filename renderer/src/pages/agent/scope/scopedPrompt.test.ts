import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { buildScopedPrompt } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { buildTextPreamble } from '../attachments/attachment.ts';
import { scopedPrompt } from './scopedPrompt.ts';
import { type PromptAbout, splitSentPrompt } from './sentPrompt.ts';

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
    { kind: 'domain', id: 'd1', name: 'Retail', accessId: 'share', period: '2026-12' },
    'cost center "Retail" (id d1; a domain or one of its units — resolve with qan_domains / qan_units), accessId: share',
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

test('the chat shows the question alone, with what it was about and the names of the files in front of it', () => {
  const question = 'Why?\n\n[Question]\nReally?';
  const prompt = scopedPrompt(shop, { title: 'March', markdown: '# Costs\n- 1' }, question);
  const about = { who: 'Shop (acc-1)', period: '2026-11-01~2026-11-30' };
  expect(splitSentPrompt(prompt)).toEqual({ label: question, question, about, texts: [], preamble: '' });

  const rules = 'A\n\n---\n\nB';
  const preamble = buildTextPreamble([
    { name: 'a.md', content: rules },
    { name: 'b.csv', content: 'x' },
  ]);
  const texts = ['a.md', 'b.csv'];
  expect(splitSentPrompt(preamble + prompt)).toEqual({ label: question, question, about, texts, preamble });
  expect(splitSentPrompt(`${preamble}Why?`)).toEqual({ label: 'Why?', question: 'Why?', texts, preamble });
  expect(splitSentPrompt('[Scope] of this?')).toMatchObject({ label: '[Scope] of this?', texts: [] });
});

test.each<[string, ViewContext, PromptAbout]>([
  [
    'an account',
    {
      browser: 'ABILL',
      scope: 'Shop',
      scopeId: 'acc-1',
      provider: 'AWS',
      period: '2026-11',
      view: 'Month',
      currency: 'JPY',
    },
    { who: 'Shop (acc-1)', period: '2026-11' },
  ],
  [
    'all accounts',
    { browser: 'PBILL', scope: 'All', period: '2026-11-01 ~ 2026-12-05', currency: 'JPY' },
    { period: '2026-11-01~2026-12-05' },
  ],
  [
    'the AI usage of one of all accounts',
    { browser: 'PBILL', scope: 'Bots', scopeId: 'a2', currency: 'JPY' },
    { who: 'Bots (a2)' },
  ],
  ['a cost centre', { browser: 'DBILL', scope: 'Retail', scopeId: 'd1', currency: 'JPY' }, { who: 'Retail' }],
])('a question beside the bill of %s says so', (_case, view, about) =>
  expect(splitSentPrompt(buildScopedPrompt(view, null, 'Why?')).about).toEqual(about),
);
