/*
 * Checks how a tree row scrolls itself into its frame, with faked boxes since the test page has no
 * layout.
 */
import { render } from '@testing-library/react';
import { Activity } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { ScopeTreeItem } from './ScopeTreeItem.tsx';

test('the open scope comes into sight once, and not again over what the user has scrolled to', () => {
  const tree = (mode: 'visible' | 'hidden') => (
    <MemoryRouter initialEntries={['/bills/account/a']}>
      <Activity mode={mode}>
        <div data-scope-scroller="">
          <ScopeTreeItem to="/bills/account/a">{'Shop'}</ScopeTreeItem>
        </div>
      </Activity>
    </MemoryRouter>
  );
  // The frame is 300 high and everything else 900, with the same top.
  const place = vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    return new DOMRect(0, 0, 100, this.hasAttribute('data-scope-scroller') ? 300 : 900);
  });
  const { container, rerender } = render(tree('visible'));
  const scroller = container.querySelector('[data-scope-scroller]')!;
  // The row's bottom is at 900 and the frame's at 300: it scrolls by 600.
  expect(scroller.scrollTop).toBe(600);
  scroller.scrollTop = 20;
  // A hidden `Activity` undoes effects and runs them again on showing, but keeps refs, which is
  // how the row remembers.
  rerender(tree('hidden'));
  rerender(tree('visible'));
  expect(scroller.scrollTop).toBe(20);
  place.mockRestore();
});
