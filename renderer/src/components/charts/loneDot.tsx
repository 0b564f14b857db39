import type { DotItemDotProps } from 'recharts';

/** A line's dot where there is no line to be seen: at a single point, or between two gaps. */
export function loneDot({ points, index, cx, cy, stroke }: DotItemDotProps) {
  const isDrawn = (place: number) => typeof points[place]?.y === 'number';
  if (!isDrawn(index) || isDrawn(index - 1) || isDrawn(index + 1)) return null;
  return <circle cx={cx} cy={cy} r={3} fill={stroke} />;
}
