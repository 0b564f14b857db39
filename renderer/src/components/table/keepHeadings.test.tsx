/*
 * Checks by how much the name column gives way: builds a table head with given widths, runs
 * keepHeadings on its frame and reads --given-way. The widths are defined on the elements
 * themselves, so the results don't depend on layout.
 */
import { expect, test, vi } from 'vitest';
import { keepHeadings } from './keepHeadings.ts';

type Column = { width: number; kind?: 'free' | 'pinned' | 'text' };

/** A table whose columns need more than the frame has; the name's is as narrow as it gets. */
function frameOf(room: number, columns: readonly Column[]): HTMLElement {
  const frame = document.createElement('div');
  const cells = columns.map(({ kind }) => {
    // Right alignment is what marks an amount, so a column without a kind is one, while the free
    // and the text column get none.
    const looks = kind === 'pinned' ? 'position: sticky' : kind ? '' : 'text-align: right';
    return `<th style="${looks}"${kind === 'free' ? ' data-free' : ''}></th>`;
  });
  frame.innerHTML = `<table><thead><tr>${cells.join('')}</tr></thead></table>`;
  Object.defineProperty(frame, 'clientWidth', { value: room });
  frame.querySelectorAll('th').forEach((cell, index) => {
    Object.defineProperty(cell, 'offsetWidth', { value: columns[index]!.width });
  });
  // Only what is in the page has looks.
  document.body.append(frame);
  return frame;
}

// At 560 px, 120 go to the pinned column, 160 to the name and 120 to the first amount; the next
// needs 180 of the remaining 160, so the name gives 20. At 520 px 60 are lacking, more than the 40
// a name may give, so it grows by the 120 still visible of the amount.
test.each([
  { case: 'covers the last digits of an amount', room: 560, gives: 20 },
  { case: 'covers most of an amount', room: 520, gives: -120 },
  { case: 'covers nearly all of an amount', room: 490, gives: -90 },
  { case: 'covers nothing', room: 680, gives: 0 },
  { case: 'covers a text', room: 560, first: 'text' as const, gives: 0 },
])('where a pinned column $case the name gives way by $gives px', ({ room, first, gives }) => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      readonly #measure: () => void;
      constructor(measure: () => void) {
        this.#measure = measure;
      }
      observe() {
        // Measures at once, so that the property is already set when keepHeadings returns.
        this.#measure();
      }
      disconnect() {}
    },
  );
  const frame = frameOf(room, [
    { width: 160, kind: 'free' },
    { width: 120 },
    { width: 180, ...(first && { kind: first }) },
    { width: 100 },
    { width: 120, kind: 'pinned' },
  ]);
  const stop = keepHeadings(frame);
  expect(frame.style.getPropertyValue('--given-way')).toBe(gives === 0 ? '' : `${gives}px`);
  stop?.();
  frame.remove();
  vi.unstubAllGlobals();
});
