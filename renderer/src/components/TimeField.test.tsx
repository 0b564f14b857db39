import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { TimeField } from './TimeField.tsx';

test.each([
  ['9:30', '09:30'],
  ['930', '09:30'],
  ['9,30', '09:30'],
  ['9 30', '09:30'],
  ['9h30', '09:30'],
  ['9:30 Uhr', '09:30'],
  ['6 p.m.', '18:00'],
  ['25', ''],
])('"%s" is taken for %s', (text, time) => {
  const onChange = vi.fn();
  render(<TimeField value="08:00" ariaLabel="Time" onChange={onChange} />);
  fireEvent.change(screen.getByLabelText('Time'), { target: { value: text } });
  expect(onChange).toHaveBeenCalledWith(time);
});
