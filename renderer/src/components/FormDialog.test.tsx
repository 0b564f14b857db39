/*
 * Drives the form dialog through the DOM: typing into its field, pressing Save and rendering it
 * again with other props. The cases cover how a typed amount is read before it is handed on, how a
 * failure text comes and goes, and where the focus is during a save.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { FormDialog } from './FormDialog.tsx';
import { NumberInput } from './NumberInput.tsx';

// The assertions look for English texts, so the language has to be set before anything renders.
beforeAll(async () => {
  await i18n.changeLanguage('en');
});

/**
 * Hands on the amount from its state, not the text in the field, so the test sees what NumberInput
 * made of the typing.
 */
function Price({ onSave }: { onSave: (amount: string) => void }) {
  const [amount, setAmount] = useState('0.85');
  return (
    <FormDialog title="Price" submit="Save" saving={false} onClose={() => {}} onSubmit={() => onSave(amount)}>
      <NumberInput aria-label="Amount" value={amount} onChange={setAmount} />
    </FormDialog>
  );
}

test('an amount is saved as it was meant, and not at all when nobody can tell', () => {
  const onSave = vi.fn();
  render(<Price onSave={onSave} />);
  const field = screen.getByLabelText<HTMLInputElement>('Amount');
  expect(field.value).toBe('0.85');
  const save = (typed: string) => {
    fireEvent.change(field, { target: { value: typed } });
    fireEvent.click(screen.getByRole('button', { name: 'Save' }));
    expect(field.value).toBe(typed);
  };
  // "12e" is no number: the submit is held back, the field carries the message and the text stays
  // as typed.
  save('12e');
  expect(field.validationMessage).toBe('Write a number such as 1234.5');
  expect(onSave).not.toHaveBeenCalled();
  // Here the point groups thousands and the comma marks the decimals, so "4.447,30" becomes
  // 4447.3.
  save('4.447,30');
  expect(onSave).toHaveBeenCalledExactlyOnceWith('4447.3');
  // Only leaving the field rewrites its text; straight after saving it still read "4.447,30".
  fireEvent.blur(field);
  expect(field.value).toBe('4447.3');
});

test('what was wrong goes as soon as something is changed, and comes back if it is still wrong', () => {
  render(
    <FormDialog title="Price" submit="Save" saving={false} error="Enter a name" onClose={() => {}} onSubmit={() => {}}>
      <input aria-label="Name" />
    </FormDialog>,
  );
  screen.getByText('Enter a name');
  // The error prop stays the same throughout, so it is the dialog itself that hides and shows the
  // text.
  fireEvent.change(screen.getByLabelText('Name'), { target: { value: 'A' } });
  expect(screen.queryByText('Enter a name')).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  screen.getByText('Enter a name');
});

test('a form stands still while it is saved, and after a refusal the user goes on in the same field', () => {
  const form = (saving: boolean) => (
    <FormDialog title="Price" submit="Save" saving={saving} onClose={() => {}} onSubmit={() => {}}>
      <input aria-label="Name" />
    </FormDialog>
  );
  const { rerender } = render(form(false));
  const field = screen.getByLabelText('Name');
  // The field needs the focus before saving starts, or there would be nothing to return to.
  field.focus();
  rerender(form(true));
  expect(field.closest('[inert]')).not.toBeNull();
  // Keys reach the dialog still.
  expect(document.activeElement).toBe(screen.getByRole('dialog'));
  rerender(form(false));
  expect(field.closest('[inert]')).toBeNull();
  expect(document.activeElement).toBe(field);
});
