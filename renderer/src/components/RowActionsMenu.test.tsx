/*
 * Renders the menu inside a clickable parent that plays the table row, then checks which control
 * appears, that using it runs the action once, and that the parent never sees a click.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeAll, expect, test, vi } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { RowActionsMenu } from './RowActionsMenu.tsx';

beforeAll(async () => {
  // An observer that does nothing is enough here, as no case depends on measured sizes.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  await i18n.changeLanguage('en');
});

// A null name means that no button may be there at all. Otherwise it is the accessible name of the
// button to press.
test.each([
  { shown: 'nothing for hidden actions', actions: [{ hidden: true }], name: null },
  { shown: 'the button of a lone action with an icon', actions: [{ icon: '×' }, { hidden: true }], name: 'Delete' },
  { shown: 'a menu for an action without one', actions: [{}], name: 'More actions' },
])('$shown, and never opens the row', async ({ actions, name }) => {
  const user = userEvent.setup();
  const openRow = vi.fn();
  const onSelect = vi.fn();
  render(
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions, jsx-a11y/click-events-have-key-events
    <div onClick={openRow}>
      <RowActionsMenu actions={actions.map(action => ({ label: 'Delete', onSelect, ...action }))} />
    </div>,
  );
  if (!name) {
    expect(screen.queryByRole('button')).toBeNull();
    return;
  }
  await user.click(screen.getByRole('button', { name }));
  // For a lone button the first click has already run the action and no menu item exists. With a
  // menu the first click just opens it, and the item needs a second one.
  const item = screen.queryByRole('menuitem', { name: 'Delete' });
  if (item) await user.click(item);
  expect(onSelect).toHaveBeenCalledTimes(1);
  expect(openRow).not.toHaveBeenCalled();
});
