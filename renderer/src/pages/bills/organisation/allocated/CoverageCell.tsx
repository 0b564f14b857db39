import { Info } from 'lucide-react';
import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import type { CoveragePart, List } from '#common/billRecords.ts';
import { discountRate, EPSILON, formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { badgeVariants } from '#page/components/Badge.tsx';
import { TooltipContainerContext } from '#page/components/charts/TooltipContainerContext.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { WithTooltip } from '#page/components/WithTooltip.tsx';

interface CoverageCellProps {
  /** 0 to 1. */
  coverage: number | undefined;
  /** The periods that it was worked out from. */
  parts?: List<CoveragePart> | undefined;
  currency?: string;
}

const percent = (share: number) => percentText(share * 100);

/** How much of a cost is allocated; over several periods, how much in each of them. */
export function CoverageCell({ coverage = 0, parts, currency }: CoverageCellProps) {
  const { t } = useTranslation('bills');
  const dialogBody = useContext(TooltipContainerContext);
  const className = badgeVariants({ variant: 'success', className: 'tnum align-middle' });
  if (!parts?.length) return <span className={className}>{percent(coverage)}</span>;

  const money = (amount: number) => (currency ? formatCurrency(amount, currency) : amount.toFixed(2));
  const headings = [
    t('groupTable.discount'),
    t('groupTable.invoice'),
    t('groupTable.coupon'),
    t('groupTable.payment'),
    t('allocation.ratio'),
  ];
  return (
    <WithTooltip
      delay={100}
      container={dialogBody}
      className="max-w-none p-2.5"
      tip={
        <>
          <div className="mb-1.5 font-medium">{t('allocation.ratioByMonth')}</div>
          <div className="max-h-64 overflow-y-auto">
            <table className="tnum text-right [&_td]:pl-4 [&_th]:pl-4 [&_th]:font-normal [&_th]:text-muted-foreground">
              <thead>
                <tr>
                  <th className="pl-0! text-left">{t('allocation.period')}</th>
                  {headings.map(heading => (
                    <th key={heading}>{heading}</th>
                  ))}
                </tr>
              </thead>
              <tbody>
                {parts.map(part => (
                  <tr key={part.month}>
                    <td className="pl-0! text-left text-muted-foreground">{part.month}</td>
                    <td>{percent(discountRate(part.price, part.invoice))}</td>
                    <td>{money(part.invoice)}</td>
                    <td>{part.coupon > EPSILON ? money(part.coupon) : <NoValue />}</td>
                    <td>{money(part.payment)}</td>
                    <td>{percent(part.coverage)}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        </>
      }
    >
      <button type="button" data-no-row-click="" className={`${className} cursor-help`}>
        {percent(coverage)}
        <Info aria-hidden />
      </button>
    </WithTooltip>
  );
}
