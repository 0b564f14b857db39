import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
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

test('a folded answer shows that it was written without the bills', async () => {
  const warning = '⚠️ This answer was written without your bills: The engine is gone.';
  render(<AnswerText source={`${'Up 3 %.\n\n'.repeat(200)}${warning}`} live={false} />);
  screen.getByText(warning);
  await userEvent.click(screen.getByRole('button'));
  screen.getByText(warning);
});

test('what warns of an answer that was stopped within a chart or code stands below that, in the user’s language', async () => {
  await i18n.changeLanguage('zh');
  render(<AnswerText source={'Costs:\n\n```\nEC2 12\n\n⚠️ This answer is cut off: it was stopped.'} live={false} />);
  expect(screen.getByText(/上一次回答已中断/).closest('pre')).toBeNull();
});
