import { formatCurrency } from '#common/money.ts';
import { cn } from '../classNames.ts';
import { DeltaMoney } from '../money/DeltaMoney.tsx';
import { MoneyFigures } from '../money/MoneyFigures.tsx';

interface MoneyCellProps {
  value: number;
  /** The amount of the period before: the change stands under the amount. */
  previous?: number | undefined;
  currency: string;
  /** Marks the column that counts most. Its padding reaches outward, so that the figures stay in line. */
  pill?: boolean;
  strong?: boolean;
}

/** An amount in a right-aligned column of a bill table. */
export function MoneyCell({ value, previous, currency, pill = false, strong = false }: MoneyCellProps) {
  return (
    <span className="tnum inline-flex flex-col items-end align-middle leading-[17px]">
      <span
        className={cn(
          strong && 'font-semibold',
          pill && '-mr-[7px] rounded-full bg-foreground/6 px-[7px] font-semibold',
        )}
      >
        <MoneyFigures text={formatCurrency(value, currency)} />
      </span>
      {previous !== undefined && (
        <span className="leading-[14px]">
          <DeltaMoney curr={value} prev={previous} currency={currency} />
        </span>
      )}
    </span>
  );
}
