import { type BarShapeProps, Rectangle } from 'recharts';

/** A line around less would leave nothing of it, in pixels. */
const LEAST = 3;

/** A part of a stacked column. A line in the card's colour parts neighbours whose colours not every eye can tell apart. */
export const StackPart = (props: BarShapeProps) => (
  <Rectangle {...props} {...(Math.abs(props.height) > LEAST && { stroke: 'rgb(var(--card))', strokeWidth: 1 })} />
);
