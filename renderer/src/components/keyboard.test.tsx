import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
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

test('a button that waits for its own work has the focus again afterwards, unless the user went on', () => {
  const page = (saving: boolean) => (
    <>
      <Button disabled={saving}>Create</Button>
      <input />
    </>
  );
  const { rerender } = render(page(false));
  const button = screen.getByRole('button');
  const pause = (meanwhile: () => void) => {
    button.focus();
    rerender(page(true));
    meanwhile();
    rerender(page(false));
  };
  // What the browser does to a disabled control, and this one's stand-in doesn't.
  pause(() => button.blur());
  expect(document.activeElement).toBe(button);
  pause(() => screen.getByRole('textbox').focus());
  expect(document.activeElement).toBe(screen.getByRole('textbox'));
});
