/*
 * Checks two rules for the keyboard: oneTabStop leaves one enabled button with tabIndex 0 and
 * moves that stop along with the focus, and Button puts off being disabled for as long as it has
 * the focus.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Button } from './Button.tsx';
import { oneTabStop } from './oneTabStop.ts';

test('a calendar is one stop of the Tab key; arrows go by days and weeks, past those that nobody can open', () => {
  render(
    <div ref={oneTabStop}>
      {Array.from({ length: 21 }, (_, day) => (
        <button key={day} disabled={day === 9} aria-current={day === 8 ? 'date' : undefined}>{`${day}`}</button>
      ))}
    </div>,
  );
  const stops = () =>
    screen.getAllByRole<HTMLButtonElement>('button').filter(day => !day.disabled && day.tabIndex === 0);
  expect(stops().map(({ textContent }) => textContent)).toEqual(['8']);
  stops()[0]!.focus();
  // Day 9 is disabled: right from 8 goes on to 10, and up from 16 passes 9 to reach 2. Down from
  // 17 would be 24, past the last of 21 buttons, so the focus stays.
  for (const [key, day] of [
    ['ArrowRight', '10'],
    ['ArrowDown', '17'],
    ['ArrowDown', '17'],
    ['ArrowLeft', '16'],
    ['ArrowUp', '2'],
  ] as const) {
    fireEvent.keyDown(document.activeElement!, { key });
    expect(document.activeElement!.textContent).toBe(day);
  }
  expect(stops().map(({ textContent }) => textContent)).toEqual(['2']);
});

test('a button at work keeps the focus and refuses; once it is left it is disabled', () => {
  const onClick = vi.fn();
  const page = (saving: boolean) => (
    <Button disabled={saving} onClick={onClick}>
      Create
    </Button>
  );
  const { rerender } = render(page(false));
  const button = screen.getByRole<HTMLButtonElement>('button');
  button.focus();
  rerender(page(true));
  fireEvent.click(button);
  expect([button.disabled, button.ariaDisabled, onClick.mock.calls.length]).toEqual([false, 'true', 0]);
  // This only sends the event; the button is still the active element, so it must not be disabled
  // yet.
  fireEvent.blur(button.ownerDocument.activeElement!);
  expect(button.disabled).toBe(false);
  act(() => button.blur());
  expect(button.disabled).toBe(true);
});
