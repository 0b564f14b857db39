import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import '#page/config/i18n.ts';
import { NO_NUMBER, NumberInput } from './NumberInput.tsx';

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

test('an amount that is pasted with another currency isn’t taken, and the field says which it is in', () => {
  const heard: string[] = [];
  render(<NumberInput value="" currency="USD" onChange={text => heard.push(text)} />);
  const input = screen.getByRole<HTMLInputElement>('textbox');
  fireEvent.change(input, { target: { value: '1.234,50 €' } });
  expect(heard).toEqual([NO_NUMBER]);
  expect(input.validationMessage).toContain('USD');
});
