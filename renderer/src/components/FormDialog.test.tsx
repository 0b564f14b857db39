import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { FormDialog } from './FormDialog.tsx';

test('a number field that holds no number is not sent as an empty one', () => {
  const onSubmit = vi.fn();
  render(
    <FormDialog title="Price" submit="Save" saving={false} onClose={() => {}} onSubmit={onSubmit}>
      <input type="number" aria-label="Amount" />
    </FormDialog>,
  );
  const field = screen.getByLabelText<HTMLInputElement>('Amount');
  const validity = vi.spyOn(field, 'validity', 'get').mockReturnValue({ badInput: true } as ValidityState);
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  expect(onSubmit).not.toHaveBeenCalled();
  validity.mockRestore();
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  expect(onSubmit).toHaveBeenCalledOnce();
});
