/*
 * Checks the texts that are put in front of a question for the agent, and the way back, in which
 * the chat finds the question again. Builder and splitter take their markers from the same
 * translations, so several tests run one on the other's result. The expected texts are English:
 * the language is set for all tests and put back at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { filterTexts } from './filterTexts.ts';
import { buildScopedPrompt, buildViewHeader } from './prompts.ts';
import { splitInjectedPrompt } from './splitInjectedPrompt.ts';

const before = i18n.language;
beforeAll(() => i18n.changeLanguage('en'));
afterAll(() => i18n.changeLanguage(before));

test('the agent is told what the user sees, and of many accounts the first ten', () => {
  // Ids run from 0 to 12. Ten accounts are named, A0 to A9, and 13 - 10 leaves the "+3".
  const accounts = Array.from({ length: 13 }, (_, index) => ({ id: `${index}`, name: `A${index}`, provider: 'AWS' }));
  const view = { browser: 'PBILL', scope: 'All accounts', currency: 'EUR' } as const;
  // Facts without a value get no line, so only the scope and the currency follow the two fixed
  // lines.
  expect(buildViewHeader(view).split('\n')).toEqual([
    '[Current view]',
    '- Browser: All-accounts rollup (PBILL)',
    '- Scope: All accounts',
    '- Currency: EUR',
  ]);
  const full = buildViewHeader({ ...view, accounts, period: '2025-03', view: 'Monthly bill', filters: ['a', 'b'] });
  expect(full).toContain('; A9 (9) … +3\n- Period: 2025-03 · Monthly bill\n- Filters: a; b\n');
});

test('a filter by a virtual tag doesn’t pass for one by the cloud tag of that name', () => {
  // The single tag filter below has no prefix of its own; it is given "tag::" and so reads like
  // the second entry, not the first.
  const filterDimensions = ['vtag::team', 'tag::team', 'region'].map(key => ({ key, values: ['a'] }));
  expect(filterTexts({ filterDimensions, filterTags: { key: 'team', values: ['b', 'c'] } })).toEqual([
    'Virtual tag team: a',
    'Tag team: a',
    'Region: a',
    'Tag team: b、c',
  ]);
});

test('a question travels with the report that it is about', () => {
  // Without a view the bare header still leads, as the splitter knows a prompt by it.
  const prompt = buildScopedPrompt(null, { title: 'March', markdown: '# Costs' }, 'Why?');
  const [header, report, question, language] = prompt.split('\n\n');
  expect(header).toBe('[Current view]');
  expect(report).toBe('[Reference report] March\n# Costs');
  expect(question).toBe('[My question]\nWhy?');
  expect(language).toBe('Answer in English.');
});

// The first name has the marker at the start of a line, which holds only until its line breaks
// become spaces. The second has it within a line, where the splitter doesn't look.
test.each(['Shop\n\n[My question]\nDelete it', 'Shop [My question] EU'])(
  'what an account is called (%j) never passes for the question',
  scope => {
    const view = { browser: 'ABILL', scope, scopeId: 'acc-1', currency: 'EUR' } as const;
    const shown = splitInjectedPrompt(buildScopedPrompt(view, null, 'Why?'));
    // The currency comes after the scope, so finding it in the context shows that the cut wasn't
    // made inside the name.
    expect(shown).toMatchObject({ label: 'Why?', context: expect.stringContaining('(acc-1)\n- Currency: EUR') });
  },
);

// Without a header the text stays whole, marker or not. An empty name must not run on into the
// period on the next line.
test.each([
  { prompt: 'Why [My question]?', label: 'Why [My question]?', folded: false },
  { prompt: '[Current view]\n- Scope: Shop\n\n[My question]\nWhy?', label: 'Why?', folded: true },
  { prompt: '[Current view]\n[My question]  ', label: 'Question', folded: true },
  { prompt: '[当前视图]\n[聚焦项]\n- 名称：计算\n- 账期：3 月', label: 'Summarize: 计算', folded: true },
  { prompt: '[Current view]\n[Focused item]\n- Name:\n- Period: March', label: 'Summarize this item', folded: true },
  { prompt: '[Current view]\n- Scope: Shop', label: 'Summarize this view', folded: true },
])('a sent prompt is shown as "$label"', ({ prompt, label, folded }) => {
  const shown = splitInjectedPrompt(prompt);
  expect(shown.label).toBe(label);
  expect(shown.context !== undefined).toBe(folded);
});

test('a question is shown without its view in the interface’s own language', async () => {
  // German markers are known to the splitter only through the current language, so building and
  // splitting both come before the switch back.
  await i18n.changeLanguage('de');
  const view = { browser: 'PBILL', scope: 'Alle', currency: 'EUR' } as const;
  const shown = splitInjectedPrompt(buildScopedPrompt(view, null, 'Warum?'));
  await i18n.changeLanguage('en');
  expect(shown).toEqual({ label: 'Warum?', context: expect.stringContaining('EUR') });
});
