import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { EPSILON } from '#common/money.ts';
import { DetailLine } from './DetailLine.tsx';

interface TopLinesProps {
  /** Hundreds of rows each have some, and one row is open. */
  read: () => readonly { key: string; name: ReactNode; amount: number }[];
  /** Of the open row. */
  total: number;
  currency: string;
}

const TOP = 5;

/** The largest parts of an open row, and what all others come to. */
export function TopLines({ read, total, currency }: TopLinesProps) {
  const { t } = useTranslation('bills');
  const shown = read()
    .filter(({ amount }) => amount > 0)
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, TOP);
  const rest = total - shown.reduce((sum, { amount }) => sum + amount, 0);
  return (
    <>
      {shown.map(({ key, name, amount }) => (
        <DetailLine key={key} name={name} amount={amount} currency={currency} />
      ))}
      {Math.abs(rest) > EPSILON && (
        <DetailLine
          name={<span className="text-muted-foreground">{t('billOverview.briefView.otherShare')}</span>}
          amount={rest}
          currency={currency}
        />
      )}
    </>
  );
}
