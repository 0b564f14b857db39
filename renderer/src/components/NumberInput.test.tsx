import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import '#page/config/i18n.ts';
import { NumberInput } from './NumberInput.tsx';

test.each([
  { value: '0', selected: '0' },
  { value: '1', selected: '1' },
  { value: '15', selected: '' },
])('a click into "$value" selects "$selected", which is typed over', ({ value, selected }) => {
  render(<NumberInput value={value} onChange={() => {}} />);
  const input = screen.getByRole<HTMLInputElement>('textbox');
  input.setSelectionRange(value.length, value.length);
  fireEvent.mouseDown(input);
  expect(input.value.slice(input.selectionStart!, input.selectionEnd!)).toBe(selected);
});
