import { useTranslation } from 'react-i18next';
import type { ABill, BillMoney } from '#common/billRecords.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { DeltaMoney } from '#page/components/money/DeltaMoney.tsx';
import { MoneyCell } from '#page/components/table/MoneyCell.tsx';
import { TooltipLine } from '#page/components/TooltipLine.tsx';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { billTotals } from '#page/components/table/billTotals.ts';
import { EST_COLOR } from './historySeries.ts';

interface RBillInvoiceEstCellProps {
  row: Pick<BillMoney, 'invoice'> &
    Pick<ABill, 'isFirst'> & { timestamp: string; granularity: string; currency: string };
  /** Of rows that name none. */
  currency: string;
  /** The month can be compared with the one before; otherwise it will get more bills. */
  compared: boolean;
}

/**
 * What was invoiced in a period; on hover beside the period before and, in a month that will get more bills, what is
 * expected.
 */
export function RBillInvoiceEstCell({ row, currency, compared }: RBillInvoiceEstCellProps) {
  const { t } = useTranslation('bills');
  const { curr, prev, est } = billTotals(row).invoice;
  const shown = row.currency || currency;
  const isMonth = row.granularity === 'monthly';
  const isOpen = isMonth && !compared;
  const isExpected = isOpen && est > EPSILON && Math.abs(est - curr) > EPSILON;
  const amount = <MoneyCell value={curr} currency={shown} />;
  // What stands as the month before of a first bill is this one.
  const { isFirst } = row;
  if (isFirst && !isExpected) return amount;
  return (
    <WithTooltip
      side="top"
      align="end"
      className="w-56 p-2.5"
      tip={
        <>
          {isMonth && !isOpen && Math.abs(curr - prev) > EPSILON && (
            <TooltipLine label={t('overview.vsLastMonth')}>
              <DeltaMoney curr={curr} prev={prev} currency={shown} />
            </TooltipLine>
          )}
          {!isFirst && (
            <TooltipLine label={t(isMonth ? 'usage.lastMonth' : 'charts.legendPrevious')}>
              {formatCurrency(prev, shown)}
            </TooltipLine>
          )}
          {isExpected && (
            <div className={cn(!isFirst && 'mt-1.5 border-t border-rule pt-1.5')}>
              <TooltipLine label={t('overview.estInvoice')}>
                <span style={{ color: EST_COLOR }}>{formatCurrency(est, shown)}</span>
              </TooltipLine>
            </div>
          )}
        </>
      }
    >
      <span className="cursor-help">{amount}</span>
    </WithTooltip>
  );
}
