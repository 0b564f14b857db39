/*
 * Asks to leave while something is still being stored, and checks how the dialog answers: by
 * itself once the writing ends, or by a button. Each test starts with the dialog rendered in
 * English, because buttons are found by their words.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { untilStored } from '#page/api/unstored.ts';
import { mayLeave } from '#page/components/mayLeave.ts';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { LeaveQuestion } from './LeaveQuestion.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  window.qan = fakeBridge({}).qan;
  render(<LeaveQuestion />);
});

test('what is being stored is named and waited for', async () => {
  // Held open by hand, so that the dialog is surely there before the writing ends.
  const writing = Promise.withResolvers<void>();
  untilStored(writing.promise, { name: 'Budgets' });
  const leaves = mayLeave();
  await screen.findByText('Budgets');
  await act(async () => writing.resolve());
  expect(await leaves).toBe(true);
  expect(screen.queryByRole('dialog')).toBeNull();
  // With nothing left to store, the answer comes without a click.
  expect(await mayLeave()).toBe(true);
});

test.each([
  { button: 'Leave anyway', leaves: true },
  { button: 'Cancel', leaves: false },
])('"$button" is for the user to say', async ({ button, leaves }) => {
  // This promise never settles, so only the button can end the question.
  untilStored(new Promise(() => {}), { name: 'Budgets' });
  const answer = mayLeave();
  fireEvent.click(await screen.findByText(button));
  expect(await answer).toBe(leaves);
});
