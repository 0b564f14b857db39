import { fitLabel, textWidth } from '#page/components/charts/textWidth.ts';
import { inkOn } from '#page/components/charts/treemapLabels.ts';

/** The charting library sets all but the last two. */
interface TreemapCellProps {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  depth?: number;
  name?: string;
  value?: number;
  fill?: string;
  border: string;
  formatValue: (value: number) => string;
}

const NAME_FONT = 12;
const AMOUNT_FONT = 11;

/** An area with as much of its name and amount as it has room for. */
export function TreemapCell({
  x = 0,
  y = 0,
  width = 0,
  height = 0,
  depth = 0,
  name = '',
  value = 0,
  fill = '',
  border,
  formatValue,
}: TreemapCellProps) {
  // The library also draws the whole.
  if (depth === 0) return null;
  const amount = formatValue(value);
  // A cut amount is a wrong one.
  const hasAmount = width > 52 && height > 36 && textWidth(amount, AMOUNT_FONT) <= width - 10;
  return (
    <g fill={inkOn(fill)}>
      <rect x={x} y={y} width={width} height={height} fill={fill} stroke={border} strokeWidth={2} />
      {width > 46 && height > 22 && (
        <text x={x + 6} y={y + 16} fontSize={NAME_FONT} fontWeight={500}>
          {fitLabel(name, width - 12, NAME_FONT)}
        </text>
      )}
      {hasAmount && (
        <text x={x + 6} y={y + 31} fontSize={AMOUNT_FONT} className="tnum">
          {amount}
        </text>
      )}
    </g>
  );
}
