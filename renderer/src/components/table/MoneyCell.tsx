import { formatCurrency } from '#common/money.ts';
import { cn } from '../classNames.ts';
import { DeltaMoney } from '../money/DeltaMoney.tsx';

interface MoneyCellProps {
  value: number;
  /** The amount of the period before: the change stands under the amount. */
  previous?: number | undefined;
  currency: string;
  /** Marks the column that counts most. Its padding reaches outward, so that the figures stay in line. */
  pill?: boolean;
}

/** An amount in a right-aligned column. The figures are the loudest: sign and cents step back. */
export function MoneyCell({ value, previous, currency, pill = false }: MoneyCellProps) {
  const text = formatCurrency(value, currency);
  const [, sign = '', whole = text, cents = ''] = /^(\D*)([\d,]+)(.*)$/.exec(text) ?? [];
  return (
    <span className="tnum inline-flex flex-col items-end align-middle leading-[17px]">
      <span className={cn(pill && '-mr-[7px] rounded-full bg-foreground/6 px-[7px] font-semibold')}>
        <span className="font-normal text-muted-foreground">{sign}</span>
        {whole}
        <span className="font-normal text-muted-foreground">{cents}</span>
      </span>
      {previous !== undefined && (
        <span className="leading-[14px]">
          <DeltaMoney curr={value} prev={previous} currency={currency} />
        </span>
      )}
    </span>
  );
}
