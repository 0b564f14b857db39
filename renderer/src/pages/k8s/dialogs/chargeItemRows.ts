import type { UnitValue } from '#common/billRecords.ts';
import type { K8sResourceBill } from '#page/api/K8sService.ts';
import { billTotals } from '#page/components/table/billTotals.ts';
import type { K8sMoneyRow } from '../tables/k8sMoneyColumns.ts';

/** One element of a charge item. */
export interface ChargeItemRow extends K8sMoneyRow {
  name: string;
  code: string;
  service: string;
  region: string;
  costUnit: string;
  chargeType: string;
  priceByUnit: UnitValue[];
  usageByUnit: UnitValue[];
}

const COST_UNIT = new Set(['costUnit', 'cost_unit']);

export function chargeItemRows(rbills: readonly K8sResourceBill[], unallocated: string): ChargeItemRow[] {
  return rbills.flatMap(rbill => {
    const costUnit = rbill.dimList?.find(({ groupBy }) => COST_UNIT.has(groupBy))?.groupKey?.key || unallocated;
    const service = rbill.serviceName || rbill.serviceCode || '—';
    return (rbill.chargeItems ?? []).flatMap(({ name, code, elements }) =>
      (elements ?? []).map(element => {
        const { price, coupon, invoice, payment } = billTotals(element.bill);
        return {
          name: name || code,
          code,
          service,
          region: element.regionName || rbill.regionName || '—',
          costUnit,
          chargeType: element.chargeType || rbill.chargeType || '—',
          priceByUnit: element.priceByUnit ?? [],
          usageByUnit: element.usageByUnit ?? [],
          price,
          invoiceCurr: invoice.curr,
          invoicePrev: invoice.prev,
          coupon,
          paymentCurr: payment.curr,
          paymentPrev: payment.prev,
        };
      }),
    );
  });
}
