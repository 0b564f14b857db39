/*
 * Shows the invoiced share of a list price as a percentage chip whose tooltip breaks the figure
 * down into list price, discount and invoice. The amounts are shown as passed in and aren't
 * checked against the rate.
 */
import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { badgeVariants } from '../Badge.tsx';
import { TooltipLine } from '../TooltipLine.tsx';
import { WithTooltip } from '../WithTooltip.tsx';

interface DiscountChipDetailProps {
  /** The share of the list price that is invoiced. */
  rate: number;
  price: number;
  invoice: number;
  /**
   * Gets its line in the tooltip only when above EPSILON; zero and negative amounts are left out.
   */
  discountAmount: number;
  currency: string;
}

/** Below this there is no rate to speak of. */
const MIN_RATE = 0.0005;

export function DiscountChipDetail({ rate, price, invoice, discountAmount, currency }: DiscountChipDetailProps) {
  const { t } = useTranslation('bills');
  const percent = (rate * 100).toFixed(2);
  // Compares the rounded text, so that no chip ever reads 100.00%: a rate of 0.99996 becomes
  // 100.00 and is hidden, while 0.9999 shows as 99.99%. NaN and infinite rates show nothing
  // either, and a rate above one, such as 1.05, is still shown.
  if (!Number.isFinite(rate) || rate <= MIN_RATE || percent === '100.00' || percent === '0.00') return null;
  return (
    <WithTooltip
      side="top"
      align="end"
      collisionPadding={12}
      className="w-56 p-2.5"
      tip={
        <>
          <div className="mb-1.5 font-medium">{t('groupTable.discountDetail')}</div>
          <TooltipLine label={t('overview.listPrice')}>{formatCurrency(price, currency)}</TooltipLine>
          {discountAmount > EPSILON && (
            <TooltipLine label={t('overview.discount')}>
              <span className="text-success">{`−${formatCurrency(discountAmount, currency)}`}</span>
            </TooltipLine>
          )}
          <TooltipLine label={t('overview.invoice')}>{formatCurrency(invoice, currency)}</TooltipLine>
          <div className="mt-1.5 border-t border-rule pt-1.5">
            <TooltipLine label={t('groupTable.discountRate')}>{`${percent}%`}</TooltipLine>
          </div>
        </>
      }
    >
      <button
        type="button"
        data-no-row-click=""
        className={badgeVariants({ variant: 'secondary', className: 'tnum cursor-help align-middle' })}
      >
        {`${percent}%`}
      </button>
    </WithTooltip>
  );
}
