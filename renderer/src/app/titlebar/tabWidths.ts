// All in page pixels.
const PREF = 160;
const MIN = 56;
const ACTIVE_MIN = 120;
const CURVE_GUTTERS = 16;
const PLUS_W = 40;
const ARROWS_W = 60;
export const TITLE_MIN = 78;
export const CLOSE_MIN = 104;

export interface TabWidths {
  overflows: boolean;
  active: number;
  inactive: number;
}

/** Fits `count` tabs into a strip. The active one keeps room for its title; when even icons don't fit, the row scrolls. */
export function tabWidths(stripWidth: number, count: number): TabWidths {
  const room = Math.max(0, stripWidth - PLUS_W - CURVE_GUTTERS);
  const overflows = count > 0 && ACTIVE_MIN + (count - 1) * MIN > room;
  const available = overflows ? Math.max(0, room - ARROWS_W) : room;
  const active = count > 0 ? Math.min(PREF, Math.max(ACTIVE_MIN, Math.floor(available / count))) : PREF;
  const rest = count > 1 ? Math.floor((available - active) / (count - 1)) : PREF;
  return { overflows, active, inactive: Math.max(MIN, Math.min(PREF, rest)) };
}
