import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { scopedPrompt, splitSentPrompt } from './scopedPrompt.ts';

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

test('the chat shows the question alone and folds its scope and report away', () => {
  const question = 'Why?\n\n[Question]\nReally?';
  const prompt = scopedPrompt(shop, { title: 'March', markdown: '# Costs\n- 1' }, question);
  const { label, context } = splitSentPrompt(prompt);
  expect(label).toBe(question);
  expect(context).toMatch(/\n\n\[Report the user is asking about: March\]\n# Costs\n- 1$/);
  const files = '[Attached file: a.md]\nA\n\n---\n\nB\n\n---\n\n';
  expect(splitSentPrompt(files + prompt)).toEqual({ label: files + question, context });
  expect(splitSentPrompt('[Scope] of this?')).toEqual({ label: '[Scope] of this?' });
});
