/*
 * Draws the cells of a treemap with two levels, as SVG. A group at depth 1 paints the coloured
 * area and its label; its items at depth 2 lie on it with a transparent fill, so the group's
 * colour shows through. Items work out from their `root` which ink suits that colour and how much
 * of their height the group's label takes.
 */
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { providerLogo } from '../../config/providers.ts';
import { fitLabel, textWidth } from './textWidth.ts';
import { type ChangeLabels, changeChip, inkOn } from './treemapLabels.ts';
import { visibleName } from './treemapTree.ts';

interface Cell {
  x: number;
  y: number;
  width: number;
  height: number;
  index: number;
}

/** The charting library sets the cell; the chart sets the rest. */
export interface TreemapNodeProps extends Partial<Cell> {
  depth?: number;
  name?: string;
  value?: number;
  type?: string | undefined;
  prev?: number | undefined;
  /** The node around this one. */
  root?: Partial<Cell> & { name?: string };
  colors: readonly string[];
  border: string;
  currency: string;
  changeLabels: ChangeLabels;
  /**
   * Gets the visible names of the group and the item. Without it items have neither a click
   * handler nor the pointer cursor.
   */
  onLeafClick?: ((group: string, item: string) => void) | undefined;
}

/** The band at the top of a group that its label needs. */
const PARENT_LABEL_BAND = 22;
const GROUP_FONT = 12;
const ITEM_FONT = 11;
const CHIP_FONT = 10;

/**
 * Used for the group's own label and again by its items, so that both agree on whether the label
 * band exists.
 */
const hasLabel = ({ width = 0, height = 0 }: Partial<Cell>) => width > 48 && height > 18;

/** Draws one cell: a group, or an item on its group's colour. */
export function TreemapNode(props: TreemapNodeProps) {
  const { x = 0, y = 0, width = 0, height = 0, depth = 0, index = 0, colors, border } = props;
  if (depth === 1) {
    // Groups beyond the end of the palette start it again, so `colors` must not be empty.
    const fill = colors[index % colors.length]!;
    return (
      <g>
        <rect x={x} y={y} width={width} height={height} fill={fill} stroke={border} strokeWidth={2} />
        {hasLabel(props) && <GroupLabel {...props} ink={inkOn(fill)} />}
      </g>
    );
  }
  // Other depths, such as the root of the whole tree at 0, draw nothing.
  if (depth !== 2) return null;
  const { root = {}, name = '', onLeafClick } = props;
  // Must pick the colour just as the group does, by the group's index and not the item's own.
  const ink = inkOn(colors[(root.index ?? 0) % colors.length]!);
  // In a group at y = 100 the band ends at 122. An item from 100 to 160 then begins at 122, one at
  // 130 stays there, and one from 100 to 115 is left with no height, not a negative one.
  const top = hasLabel(root) ? Math.min(y + height, Math.max(y, (root.y ?? 0) + PARENT_LABEL_BAND)) : y;
  return (
    <g
      className={onLeafClick && 'cursor-pointer'}
      onClick={onLeafClick && (() => onLeafClick(visibleName(root.name ?? ''), visibleName(name)))}
    >
      <rect x={x} y={y} width={width} height={height} fill="transparent" />
      {/* Only as far as the group's label, so that no line runs through it. */}
      <rect x={x} y={top} width={width} height={y + height - top} fill="none" stroke={border} strokeWidth={1} />
      <ItemLabels {...props} top={top} ink={ink} />
    </g>
  );
}

function GroupLabel({ x = 0, y = 0, width = 0, name = '', type, ink }: TreemapNodeProps & { ink: string }) {
  const logo = type && width > 66 ? providerLogo(type) : undefined;
  return (
    <g className="pointer-events-none">
      {logo && (
        <>
          <rect x={x + 5} y={y + 3} width={16} height={16} rx={3} fill="#ffffff" />
          <image href={logo} x={x + 6} y={y + 4} width={14} height={14} />
        </>
      )}
      <text x={x + (logo ? 24 : 6)} y={y + 16} fontSize={GROUP_FONT} fontWeight={500} fill={ink}>
        {fitLabel(visibleName(name), width - (logo ? 30 : 12), GROUP_FONT, 500)}
      </text>
    </g>
  );
}

/** `top`: where the item's own room begins. */
function ItemLabels(props: TreemapNodeProps & { ink: string; top: number }) {
  const { x = 0, y = 0, width = 0, height = 0, name = '', value = 0, prev } = props;
  const { currency, changeLabels, ink, top } = props;
  const room = y + height - top;
  // Too small for a name and an amount; the cell stays blank but can still be clicked.
  if (width <= 46 || room <= 30) return null;

  // The chip is a third row that ends 24 pixels below the middle, so it needs a room of more than
  // 50. A `prev` of 0 still counts as a known amount.
  const change = typeof prev === 'number' && room > 50 ? changeChip(value, prev, changeLabels) : null;
  const chipWidth = change ? textWidth(change.text, CHIP_FONT, 600) + 10 : 0;
  // Dropped unless 4 pixels stay free on each side; name and amount then move back to the places
  // for two rows.
  const chip = change && chipWidth + 8 <= width ? change : null;
  const exact = formatCurrency(value, currency);
  // Measured at the weight it is drawn with. The compact form is the last resort and isn't
  // measured again.
  const amount = textWidth(exact, ITEM_FONT, 600) <= width - 4 ? exact : formatCompactCurrency(value, currency);
  const centre = x + width / 2;
  const middle = top + room / 2;
  return (
    <g className="tnum pointer-events-none" textAnchor="middle" fontSize={ITEM_FONT} fill={ink}>
      <text x={centre} y={middle - (chip ? 11 : 3)} fontWeight={500}>
        {fitLabel(visibleName(name), width - 8, ITEM_FONT, 500)}
      </text>
      <text x={centre} y={middle + (chip ? 4 : 12)} fontWeight={600}>
        {amount}
      </text>
      {chip && (
        <>
          <rect
            x={centre - chipWidth / 2}
            y={middle + 9}
            width={chipWidth}
            height={15}
            rx={4}
            fill={chip.neutral ? 'rgba(0,0,0,0.28)' : '#ffffff'}
          />
          <text x={centre} y={middle + 20} fontSize={CHIP_FONT} fontWeight={600} fill={chip.color}>
            {chip.text}
          </text>
        </>
      )}
    </g>
  );
}
