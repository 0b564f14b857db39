import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { badgeVariants } from '../Badge.tsx';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../Tooltip.tsx';

interface DiscountChipDetailProps {
  /** The share of the list price that is invoiced. */
  rate: number;
  price: number;
  invoice: number;
  discountAmount: number;
  currency: string;
}

/** Below this there is no rate to speak of. */
const MIN_RATE = 0.0005;

export function DiscountChipDetail({ rate, price, invoice, discountAmount, currency }: DiscountChipDetailProps) {
  const { t } = useTranslation('bills');
  const percent = (rate * 100).toFixed(2);
  if (!Number.isFinite(rate) || rate <= MIN_RATE || percent === '100.00' || percent === '0.00') return null;
  const lines = [
    { label: t('overview.listPrice'), text: formatCurrency(price, currency) },
    ...(discountAmount > EPSILON
      ? [
          {
            label: t('overview.discount'),
            text: `−${formatCurrency(discountAmount, currency)}`,
            className: 'text-success',
          },
        ]
      : []),
    { label: t('overview.invoice'), text: formatCurrency(invoice, currency) },
  ];
  return (
    <TooltipProvider delayDuration={150}>
      <Tooltip>
        <TooltipTrigger asChild>
          <button
            type="button"
            data-no-row-click=""
            className={badgeVariants({ variant: 'secondary', className: 'tnum cursor-help align-middle' })}
          >
            {`${percent}%`}
          </button>
        </TooltipTrigger>
        <TooltipContent side="top" align="end" collisionPadding={12} className="w-56 p-2.5">
          <div className="mb-1.5 font-medium">{t('groupTable.discountDetail')}</div>
          {lines.map(({ label, text, className }) => (
            <Line key={label} label={label} text={text} className={className} />
          ))}
          <div className="mt-1.5 border-t border-rule pt-1.5">
            <Line label={t('groupTable.discountRate')} text={`${percent}%`} />
          </div>
        </TooltipContent>
      </Tooltip>
    </TooltipProvider>
  );
}

function Line({ label, text, className }: { label: string; text: string; className?: string | undefined }) {
  return (
    <div className="flex justify-between gap-4 leading-5">
      <span className="text-muted-foreground">{label}</span>
      <span className={className ? `tnum ${className}` : 'tnum'}>{text}</span>
    </div>
  );
}
