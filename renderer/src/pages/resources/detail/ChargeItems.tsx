/*
 * Lists the items behind a resource's cost for the month, each with its payment on top and the
 * discount, invoice and coupon amounts below. A short text replaces the list when there is nothing
 * to show.
 */
import { useTranslation } from 'react-i18next';
import type { ResourceChargeItem, ResourceCost } from '#common/inventoryRecords.ts';
import { discountLabel, money } from '#common/resourceUnits.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

/** What a resource was charged for this month. */
export function ChargeItems({ cost, currency }: { cost: ResourceCost | undefined; currency: string }) {
  const { t } = useTranslation('resource');
  // A missing cost, one marked unavailable and one without items all become an empty list, so a
  // single check below covers them.
  const items = (cost?.available && cost.chargeItems) || [];
  if (items.length === 0) return <p className="text-caption text-muted-foreground">{t('detail.noBill')}</p>;
  // Keyed by position, so two items with the same name or code don't clash.
  return (
    <ul className="rounded-control bg-foreground/4 px-3">
      {items.map((item, index) => (
        <ChargeItemRow key={index} ci={item} currency={currency} />
      ))}
    </ul>
  );
}

function ChargeItemRow({ ci, currency }: { ci: ResourceChargeItem; currency: string }) {
  const { t } = useTranslation('resource');
  // The code stands in for an empty name. The minus sign before the coupon is part of the text,
  // not of the amount: a coupon of 5 is shown as a deduction of 5.
  return (
    <li className="border-t border-rule py-2 first:border-t-0">
      <div className="flex justify-between gap-4">
        <span className="min-w-0 font-medium wrap-anywhere">{ci.name || ci.code}</span>
        <span className="tnum font-semibold">
          <MoneyFigures text={money(ci.payment, currency)} />
        </span>
      </div>
      <div className="tnum flex flex-wrap gap-x-4 text-[11px] text-muted-foreground">
        <span>{`${t('detail.costDiscount')} ${discountLabel(ci.discountRate)}`}</span>
        <span>{`${t('detail.costInvoice')} ${money(ci.invoice, currency)}`}</span>
        <span className="text-success">{`${t('detail.costCoupon')} −${money(ci.coupon, currency)}`}</span>
      </div>
    </li>
  );
}
