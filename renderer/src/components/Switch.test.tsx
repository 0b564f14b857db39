import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Switch } from './Switch.tsx';

test('a switch that was turned on is off again once the engine no longer says that it is on', () => {
  const stored: (true | undefined)[] = [undefined, true, undefined];
  const { rerender } = render(<Switch checked={stored[0]} />);
  screen.getByRole('switch').click();
  const shown = stored.map(checked => {
    rerender(<Switch checked={checked} />);
    return screen.getByRole('switch').getAttribute('aria-checked');
  });
  expect(shown).toEqual(['false', 'true', 'false']);
});
