import { getNiceTickValues } from 'recharts';

/** Such a share on the other side of zero needs no label of its own, nor the room that one takes. */
const SLIGHT = 0.05;

type Reach = readonly [least: number, most: number];

function ticksOf([least, most]: Reach, count: number): number[] {
  if (least < 0 && -least < most * SLIGHT) return getNiceTickValues([0, most], count);
  if (most > 0 && most < -least * SLIGHT) return getNiceTickValues([least, 0], count);
  return getNiceTickValues([least, most], count);
}

/**
 * Round labels for values that reach from the least to the most. The axis asks again once it reaches from the first label to the
 * last, for which others may be rounder: they would stand at the wrong places.
 */
export function roundTicks(reach: Reach, count: number): number[] {
  const ticks = ticksOf(reach, count);
  const [first = 0, last = 0] = [ticks[0], ticks.at(-1)];
  const isLonger = first < reach[0] || last > reach[1];
  return isLonger ? roundTicks([Math.min(reach[0], first), Math.max(reach[1], last)], count) : ticks;
}
