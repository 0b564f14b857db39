const pinned = 'sticky z-1 bg-card';
const fade =
  "before:absolute before:inset-y-0 before:-left-3 before:w-3 before:bg-linear-to-r before:from-transparent before:to-card before:content-['']";

// The fade would cover the sort mark of the column before.
const at = (place: string) => ({ cellClassName: `${pinned} ${fade} ${place}`, headerClassName: `${pinned} ${place}` });

/** Keeps the payment in sight in a table that is wider than its place. The table lies on the colour of cards. */
export const PINNED_LAST = at('right-0');

/** The same for a payment that is followed by a row's actions. */
export const ACTIONS_WIDTH = 80;
export const PINNED_BEFORE_ACTIONS = at('right-[80px]');
export const PINNED_ACTIONS = { cellClassName: `${pinned} right-0`, headerClassName: `${pinned} right-0` };

/** For pinned cells of rows that open on a click, and so change their ground under the pointer. */
export const OVER_HOVERED_ROW = '[tr:hover>&]:bg-[color-mix(in_srgb,rgb(var(--accent))_55%,rgb(var(--card)))]';

/** `PINNED_LAST` and `PINNED_ACTIONS` for such rows. */
const ofOpening = (look: typeof PINNED_LAST) => ({
  ...look,
  cellClassName: `${look.cellClassName} ${OVER_HOVERED_ROW}`,
});
export const PINNED_LAST_OF_OPENING = ofOpening(PINNED_LAST);
export const PINNED_ACTIONS_OF_OPENING = ofOpening(PINNED_ACTIONS);
