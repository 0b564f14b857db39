import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { TimeField } from './TimeField.tsx';

test.each([
  ['9:30', '09:30'],
  ['930', '09:30'],
  ['18', '18:00'],
  ['25', '08:00'],
])('"%s" is taken for %s', (text, time) => {
  const onChange = vi.fn();
  render(<TimeField value="08:00" ariaLabel="Time" onChange={onChange} />);
  fireEvent.change(screen.getByLabelText('Time'), { target: { value: text } });
  expect(onChange).toHaveBeenCalledWith(time);
});
