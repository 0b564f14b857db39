import { getNiceTickValues } from 'recharts';

/** Such a share on the other side of zero needs no label of its own, nor the room that one takes. */
const SLIGHT = 0.05;

/** Round labels for values that reach from the least to the most. */
export function roundTicks([least, most]: readonly [number, number], count: number): number[] {
  if (least < 0 && -least < most * SLIGHT) return getNiceTickValues([0, most], count);
  if (most > 0 && most < -least * SLIGHT) return getNiceTickValues([least, 0], count);
  return getNiceTickValues([least, most], count);
}
