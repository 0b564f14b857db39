/*
 * Checks that an answer nested too deeply to be laid out, with 4000 quote marks in a row, still
 * shows its words and doesn't take down the page around it.
 */
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { AnswerText } from './AnswerText.tsx';

test('an answer that can’t be laid out is shown as it was written', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const source = `Up 3 %.\n\n${'> '.repeat(4000)}because`;
  const { container } = render(
    <>
      <AnswerText source={source} live={false} />
      <p>The page goes on</p>
    </>,
  );
  expect(container.textContent).toContain('Up 3 %.');
  expect(container.textContent).toContain('because');
  expect(screen.getByText('The page goes on')).toBeDefined();
});
