import { useTranslation } from 'react-i18next';
import type { BillMoney } from '#common/billRecords.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { DeltaMoney } from '#page/components/money/DeltaMoney.tsx';
import { MoneyCell } from '#page/components/table/MoneyCell.tsx';
import { TooltipLine } from '#page/components/TooltipLine.tsx';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { billTotals } from '#page/components/table/billTotals.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { EST_COLOR } from './historySeries.ts';

interface RBillInvoiceEstCellProps {
  row: Pick<BillMoney, 'invoice'> & { timestamp: string; granularity: string; currency: string };
  /** Of rows that name none. */
  currency: string;
}

/** What was invoiced in a period; on hover beside the period before and, in the current month, what is expected. */
export function RBillInvoiceEstCell({ row, currency }: RBillInvoiceEstCellProps) {
  const { t } = useTranslation('bills');
  const { curr, prev, est } = billTotals(row).invoice;
  const shown = row.currency || currency;
  const isMonth = row.granularity === 'monthly';
  const month = useCurrentMonth();
  const isOpen = isMonth && row.timestamp.slice(0, 7) === month;
  return (
    <WithTooltip
      side="top"
      align="end"
      className="w-56 p-2.5"
      tip={
        <>
          {isMonth && Math.abs(curr - prev) > EPSILON && (
            <TooltipLine label={t('overview.vsLastMonth')}>
              <DeltaMoney curr={curr} prev={prev} currency={shown} />
            </TooltipLine>
          )}
          <TooltipLine label={t(isMonth ? 'usage.lastMonth' : 'pbill.briefPrevious')}>
            {formatCurrency(prev, shown)}
          </TooltipLine>
          {isOpen && est > EPSILON && Math.abs(est - curr) > EPSILON && (
            <div className="mt-1.5 border-t border-rule pt-1.5">
              <TooltipLine label={t('overview.estInvoice')}>
                <span style={{ color: EST_COLOR }}>{formatCurrency(est, shown)}</span>
              </TooltipLine>
            </div>
          )}
        </>
      }
    >
      <span className="cursor-help">
        <MoneyCell value={curr} currency={shown} />
      </span>
    </WithTooltip>
  );
}
