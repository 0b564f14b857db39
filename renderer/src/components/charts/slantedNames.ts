import { AXIS_TICK_FONT_SIZE } from './chartTheme.ts';
import { fitLabel } from './textWidth.ts';

/** Pixels of a slanted name that the axis has room for. */
const NAME_ROOM = 96;

/** An axis that names every column, however long the names are. */
export const SLANTED_NAMES = {
  interval: 0,
  angle: -35,
  textAnchor: 'end',
  height: 68,
  tickFormatter: (name: string) => fitLabel(name, NAME_ROOM, AXIS_TICK_FONT_SIZE),
} as const;
