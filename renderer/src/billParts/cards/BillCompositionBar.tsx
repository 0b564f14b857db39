import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { Swatch } from '#page/components/charts/TooltipBox.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

export interface BillCompositionRow {
  key: string;
  label: string;
  /** May be negative. */
  amount: number;
  color: string;
  /** What the pointer and assistive technology are told. */
  description: string;
}

/** Less than this is the rest of a sum of fractions. */
const NOTHING = 0.000001;

/** What a cost is made of: a bar of the parts above zero, and all parts in a legend. */
export function BillCompositionBar({ rows, currency }: { rows: readonly BillCompositionRow[]; currency: string }) {
  const visible = rows.filter(({ amount }) => Number.isFinite(amount) && Math.abs(amount) >= NOTHING);
  const positive = visible.filter(({ amount }) => amount > 0);
  const total = positive.reduce((sum, { amount }) => sum + amount, 0);
  if (visible.length === 0) return <NoValue />;
  return (
    <div className="@container">
      {total > 0 && (
        <div
          // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- drawn with elements, not a picture file
          role="img"
          aria-label={positive.map(({ description }) => description).join('; ')}
          className="mb-2 flex h-1.5 gap-0.5 overflow-hidden rounded-full"
        >
          {positive.map(({ key, amount, color, description }) => (
            <div
              key={key}
              title={description}
              className="min-w-px rounded-[1px]"
              style={{ flex: `${amount / total} 1 0`, background: color }}
            />
          ))}
        </div>
      )}
      <ul className="flex flex-col gap-x-5 gap-y-px text-caption @min-[420px]:flex-row @min-[420px]:flex-wrap">
        {visible.map(({ key, label, amount, color, description }) => (
          <li key={key} title={description} className="flex items-center gap-2">
            <Swatch color={color} />
            <span className="min-w-0 flex-1 truncate @min-[420px]:flex-none">{label}</span>
            <span title={formatCurrency(amount, currency)} className="tnum">
              <MoneyFigures text={formatCompactCurrency(amount, currency)} />
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}
