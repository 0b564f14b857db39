/*
 * Checks by a table of cases what an arrow key does to a small set of panels. Each case gives the
 * panels, the key and the expected places as short strings, or null where nothing may change.
 */
import { expect, test } from 'vitest';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { steppedPanels } from './steppedPanels.ts';

/**
 * Only the id and the place are filled in, hence the cast.
 */
const panel = (id: number, x: number, y: number, w = 12, h = 6) =>
  ({ id, gridPos: { x, y, w, h } }) as unknown as DashboardPanel;
/**
 * Writes a place as "x y w h", so a panel one step to the right reads "1 0 12 6".
 */
const places = (panels: readonly DashboardPanel[] | null) =>
  panels?.map(({ gridPos: { x, y, w, h } }) => [x, y, w, h].join(' ')) ?? null;

// Unless a case says otherwise, panel 1 is moved and not resized.
test.each([
  { does: 'a step to the side', panels: [panel(1, 0, 0)], key: 'ArrowRight', becomes: ['1 0 12 6'] },
  { does: 'no step over the edge', panels: [panel(1, 12, 0)], key: 'ArrowRight', becomes: null },
  {
    does: 'down past the next panel',
    panels: [panel(1, 0, 0), panel(2, 0, 6)],
    key: 'ArrowDown',
    becomes: ['0 6 12 6', '0 0 12 6'],
  },
  {
    does: 'up past the one before',
    panels: [panel(1, 0, 0), panel(2, 0, 6)],
    key: 'ArrowUp',
    id: 2,
    becomes: ['0 6 12 6', '0 0 12 6'],
  },
  { does: 'not below all others', panels: [panel(1, 0, 0)], key: 'ArrowDown', becomes: null },
  {
    does: 'higher, which moves the next down',
    panels: [panel(1, 0, 0), panel(2, 0, 6)],
    key: 'ArrowDown',
    resizing: true,
    becomes: ['0 0 12 7', '0 7 12 6'],
  },
  { does: 'never too small', panels: [panel(1, 0, 0, 4, 4)], key: 'ArrowLeft', resizing: true, becomes: null },
])('an arrow key takes a panel $does', ({ panels, key, id = 1, resizing = false, becomes }) => {
  expect(places(steppedPanels(panels, id, key, resizing))).toEqual(becomes);
});
