import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { TagsInput } from './TagsInput.tsx';

test.each([
  { text: 'Water, Sanitation\nFood security\n', values: ['Water, Sanitation', 'Food security'] },
  { text: 'prod, test', values: ['prod', 'test'] },
])('"$text", pasted, becomes $values', ({ text, values }) => {
  const onChange = vi.fn();
  render(<TagsInput id="values" values={[]} placeholder="" onChange={onChange} />);
  fireEvent.paste(screen.getByRole('textbox'), { clipboardData: { getData: () => text } });
  expect(onChange).toHaveBeenCalledWith(values);
});
