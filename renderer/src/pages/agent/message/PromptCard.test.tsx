/*
 * Checks how raw field values become an answer, and how the card copes with a failed delivery. The
 * table calls isIncomplete and answersOf directly with one field; the last test fills in a whole
 * form, lets the first delivery fail and sends it again.
 */
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import type { AgentPromptField, AgentPromptRequest } from '#bridge/agent.ts';
import { i18n } from '#page/config/i18n.ts';
import { answersOf, isIncomplete } from './promptAnswers.ts';
import { PromptCard } from './PromptCard.tsx';

const field = (type: AgentPromptField['type'], required: boolean): AgentPromptField => ({
  key: 'answer',
  label: 'Answer',
  type,
  required,
});

// Each row gives the field, its raw value, whether it holds back the form, and what is sent. False
// and "0" are answers; an empty optional number is left out, but a text that is no number holds
// back the form even when optional.
test.each([
  ['a required choice without an answer', field('boolean', true), undefined, true, {}],
  ['"No" as an answer', field('boolean', true), false, false, { answer: false }],
  ['a typed number', field('number', true), '2.5', false, { answer: 2.5 }],
  ['zero', field('number', true), '0', false, { answer: 0 }],
  ['an optional number left empty', field('number', false), '', false, {}],
  ['an optional number that is none', field('number', false), '1,5', true, undefined],
  ['an optional number of blanks', field('number', false), ' ', true, undefined],
])('%s', (_case, asked, value, incomplete, answers) => {
  const values: Record<string, string | boolean> = value === undefined ? {} : { answer: value };
  expect(isIncomplete([asked], values)).toBe(incomplete);
  if (answers) expect(answersOf([asked], values)).toEqual(answers);
});

test('what was filled in, amounts as people write them, stays after a delivery that failed', async () => {
  const request: AgentPromptRequest = {
    promptId: 'p',
    kind: 'form',
    title: 'Tool',
    message: 'Which region?',
    fields: [
      { key: 'region', label: 'Region', type: 'string', required: true },
      { key: 'limit', label: 'Limit', type: 'number', required: true },
      { key: 'all', label: 'All', type: 'boolean', required: false, default: true },
    ],
  };
  await i18n.changeLanguage('en');
  // The error has no message, so the card must show its own general text.
  const respond = vi.fn().mockRejectedValueOnce(new Error()).mockResolvedValue(undefined);
  render(<PromptCard request={request} onRespond={respond} />);
  const submit = screen.getByRole('button', { name: 'Submit' });
  expect(submit).toHaveProperty('disabled', true);
  await userEvent.type(screen.getByRole('textbox', { name: /Region/ }), 'eu');
  // The table shows that a raw "1,5" is refused, so the input has to turn this into a plain number
  // before the form can be sent as 1234.5.
  await userEvent.type(screen.getByRole('textbox', { name: /Limit/ }), '1.234,50');
  await userEvent.click(submit);
  expect(screen.getByRole('alert').textContent).toBe(i18n.t('agent:provider.actionFailed'));
  await userEvent.click(submit);
  // Nothing was typed again after the failure, and "all" was never touched: its default is sent
  // with the rest.
  expect(respond).toHaveBeenLastCalledWith({ action: 'accept', values: { region: 'eu', limit: 1234.5, all: true } });
  expect(screen.getByText(i18n.t('agent:prompt.submitted'))).toBeTruthy();
});
