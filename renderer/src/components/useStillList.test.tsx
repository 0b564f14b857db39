import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useStillList } from './useStillList.ts';

function Rows({ ids, onPress }: { ids: string[]; onPress: (id: string) => void }) {
  return (
    <table>
      <tbody {...useStillList(ids)}>
        {ids.map(id => (
          <tr key={id}>
            <td>
              <button type="button" onClick={() => onPress(id)}>
                {id}
              </button>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

test('a press does nothing while the row under it has only just come there', () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1000);
  const pressed: string[] = [];
  const press = (id: string, at: number) => {
    clock.mockReturnValue(at);
    fireEvent.pointerDown(screen.getByText(id));
    fireEvent.click(screen.getByText(id), { detail: 1 });
  };
  const onPress = (id: string) => pressed.push(id);
  const { rerender } = render(<Rows ids={['saved', 'meant', 'next']} onPress={onPress} />);
  press('saved', 1010);
  clock.mockReturnValue(2000);
  rerender(<Rows ids={['meant', 'next']} onPress={onPress} />);
  press('next', 2100);
  press('meant', 2600);
  expect(pressed).toEqual(['saved', 'meant']);
  clock.mockRestore();
});
