/*
 * Renders rows of amounts as a table with three columns: name, amount and share of a total. The
 * caller supplies the rows, their headings and the total; forecast changes the last heading and
 * marks the amounts as approximate, but the shares are worked out in the same way.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { shareText } from '#common/numberText.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

interface DayAmountTableProps {
  nameTitle: string;
  amountTitle: string;
  /**
   * The key must be unique among the rows.
   */
  rows: readonly { key: string; name: ReactNode; amount: number }[];
  /** Of what the amounts are shares. */
  totalAmount: number;
  currency: string;
  forecast: boolean;
}

/** What a day's cost consists of, each part with its share. */
export function DayAmountTable(props: DayAmountTableProps) {
  const { nameTitle, amountTitle, rows, totalAmount, currency, forecast } = props;
  const { t } = useTranslation('bills');
  // An amount of 25 in a total of 200 passes 0.125 to shareText. A dash stands where the total
  // isn't above zero or the amount is negative, since a share would mean nothing there. The cell
  // shows the compact amount and its title the one from formatCurrency.
  return (
    <table className="w-full table-fixed border-collapse">
      <thead className="text-left align-bottom text-[11px] leading-4 text-muted-foreground">
        <tr>
          <th className="truncate pb-1 font-medium">{nameTitle}</th>
          <th className="w-28 pb-1 text-right font-medium">{amountTitle}</th>
          <th className="w-36 pb-1 text-right font-medium">
            {t(forecast ? 'costCalendar.forecastShare' : 'costCalendar.dayShare')}
          </th>
        </tr>
      </thead>
      <tbody>
        {rows.map(({ key, name, amount }) => (
          <tr key={key} className="border-t border-rule align-top">
            <td className="py-1.5 pr-3">{name}</td>
            <td className="tnum py-1.5 text-right whitespace-nowrap" title={formatCurrency(amount, currency)}>
              {forecast ? (
                <span className="text-expected">{`≈ ${formatCompactCurrency(amount, currency)}`}</span>
              ) : (
                <MoneyFigures text={formatCompactCurrency(amount, currency)} />
              )}
            </td>
            <td className="tnum py-1.5 text-right text-muted-foreground">
              {totalAmount > 0 && amount >= 0 ? shareText(amount / totalAmount) : '—'}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
