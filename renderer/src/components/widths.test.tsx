import { act, render } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { useHorizontalOverflow } from './useHorizontalOverflow.ts';
import { useOverflowMode } from './useOverflowMode.ts';

const watchers = new Set<() => void>();
const resized = () => act(() => watchers.forEach(watcher => watcher()));

beforeEach(() => {
  watchers.clear();
  vi.stubGlobal(
    'ResizeObserver',
    class {
      private readonly callback: () => void;
      constructor(callback: () => void) {
        this.callback = callback;
      }
      observe() {
        watchers.add(this.callback);
      }
      disconnect() {
        watchers.delete(this.callback);
      }
    },
  );
});

/** jsdom lays nothing out: sizes are what the test says. */
function layOut(size: { row: number; content: number; parent: number; hidden: boolean }) {
  const prototype = HTMLElement.prototype;
  vi.spyOn(prototype, 'clientWidth', 'get').mockImplementation(function (this: HTMLElement) {
    return this.id === 'row' ? size.row : size.parent;
  });
  vi.spyOn(prototype, 'scrollWidth', 'get').mockImplementation(() => size.content);
  vi.spyOn(prototype, 'getClientRects').mockImplementation(
    () => ({ length: size.hidden ? 0 : 1 }) as unknown as DOMRectList,
  );
}

test('a view near its threshold does not switch back and forth', () => {
  const size = { row: 700, content: 0, parent: 0, hidden: false };
  layOut(size);
  function View() {
    const { ref, compact } = useOverflowMode(640);
    return (
      <div id="row" ref={ref}>
        {compact ? 'compact' : 'wide'}
      </div>
    );
  }
  const { container, unmount } = render(<View />);
  const seen = [700, 640, 639, 650, 663, 664].map(width => {
    size.row = width;
    resized();
    return container.textContent;
  });
  expect(seen).toEqual(['wide', 'wide', 'compact', 'compact', 'compact', 'wide']);
  unmount();
  expect(watchers.size).toBe(0);
});

test('a row that was hidden comes back when its parent has the room', () => {
  const size = { row: 800, content: 801, parent: 800, hidden: false };
  layOut(size);
  function View() {
    const { ref, overflowed } = useHorizontalOverflow();
    return (
      <div>
        <div id="row" ref={ref}>
          {String(overflowed)}
        </div>
      </div>
    );
  }
  const { container } = render(<View />);
  const after = (change: Partial<typeof size>) => {
    Object.assign(size, change);
    resized();
    return container.textContent;
  };
  expect(container.textContent).toBe('false');
  expect(after({ content: 900 })).toBe('true');
  expect(after({ hidden: true, parent: 898 })).toBe('true');
  expect(after({ parent: 899 })).toBe('false');
});
