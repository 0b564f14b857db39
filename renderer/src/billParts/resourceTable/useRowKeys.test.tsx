/*
 * Checks useRowKeys on a table with two buttons in each row: one arrow key moves the focus, then
 * the focused row is taken away twice.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useRowKeys } from './useRowKeys.ts';

function Rows({ names }: { names: string[] }) {
  return (
    <table>
      <tbody {...useRowKeys(names)}>
        {names.map(name => (
          <tr key={name}>
            <td>
              <button>{`tick ${name}`}</button>
            </td>
            <td>
              <button>{name}</button>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

test('arrow keys lead to the next row, and the focus outlives its row', () => {
  const { rerender } = render(<Rows names={['a', 'b', 'c']} />);
  const focused = () => document.activeElement!.textContent;
  screen.getByText('a').focus();
  fireEvent.keyDown(document.activeElement!, { key: 'ArrowDown' });
  expect(focused()).toBe('b');
  // Row b had index 1, which c takes over. Next, index 1 lies past the end and is clamped to 0, so
  // a gets the focus.
  rerender(<Rows names={['a', 'c']} />);
  expect(focused()).toBe('c');
  rerender(<Rows names={['a']} />);
  expect(focused()).toBe('a');
});
