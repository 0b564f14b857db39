import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { Swatch } from './TooltipBox.tsx';

export interface LegendItem {
  key: string;
  name: string;
  color: string;
  value: number;
}

interface LegendListProps {
  title?: string | undefined;
  items: readonly LegendItem[];
  /** Of what the items are shares; absent: shares aren't told. */
  total?: number;
  currency: string;
}

/** The parts of a chart with their amounts. */
export function LegendList({ title, items, total, currency }: LegendListProps) {
  return (
    <div className="text-caption">
      {title && <h4 className="mb-1 font-medium text-muted-foreground">{title}</h4>}
      <ul className="flex flex-col gap-1">
        {items.map(({ key, name, color, value }) => (
          <li key={key} className="flex flex-wrap items-center gap-x-2" title={name}>
            <Swatch color={color} />
            <span className="min-w-0 shrink grow basis-16 truncate">{name}</span>
            {/* A very long amount takes a line of its own, with its share, rather than the name's place. */}
            <span className="tnum ml-auto flex gap-2">
              <span>{formatCurrency(value, currency)}</span>
              {total !== undefined && (
                <span className="w-12 text-right text-muted-foreground">
                  {percentText(total > 0 ? (value / total) * 100 : 0)}
                </span>
              )}
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}
