/*
 * Checks that the title field gives one answer at most, though a key and the loss of focus can
 * both end it.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import '#page/config/i18n.ts';
import { TitleField } from './TitleField.tsx';

test.each([
  { left: 'Enter', keys: [{ key: 'Enter' }], answers: ['New'] },
  { left: 'Escape', keys: [{ key: 'Escape' }], answers: [undefined] },
  { left: 'the key of an input method', keys: [{ key: 'Enter', isComposing: true }], answers: [] },
])('a title is answered once: $left', ({ keys, answers }) => {
  // Collects each call, so a second answer or an answer of undefined shows as well.
  const heard: (string | undefined)[] = [];
  const { unmount } = render(<TitleField title="Old" onDone={title => heard.push(title)} />);
  const field = screen.getByRole('textbox');
  // The spaces must be gone from the answer: ' New ' is heard as 'New'.
  fireEvent.change(field, { target: { value: ' New ' } });
  for (const key of keys) fireEvent.keyDown(field, key);
  // The field goes with the answer, and is left by that.
  if (answers.length) fireEvent.blur(field);
  unmount();
  expect(heard).toEqual(answers);
});
