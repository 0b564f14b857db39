import type { TFunction } from 'i18next';
import type { Amount } from '#common/billRecords.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import type { ColumnMeta } from '#page/components/table/ColumnMeta.ts';
import { type MoneyColumnId, moneyColumns } from '#page/components/table/moneyColumns.tsx';

/** What a row of the Kubernetes tables costs; `Prev` is the period before. */
export interface K8sMoneyRow {
  price: number;
  invoiceCurr: number;
  invoicePrev: number;
  coupon: number;
  paymentCurr: number;
  paymentPrev: number;
}

interface K8sMoneyColumnsOptions {
  t: TFunction<'k8s'>;
  currency: string;
  /** Shows the change since the period before. */
  withChange?: boolean;
  /** Sets the columns apart, in a table with room to spare. */
  roomy?: boolean;
  meta?: Partial<Record<MoneyColumnId, ColumnMeta>>;
}

const amount = (total: number): Amount => ({ ...zeroAmount(), total });

export function k8sMoneyColumns<Row extends K8sMoneyRow>({ t, ...options }: K8sMoneyColumnsOptions) {
  return moneyColumns<Row>({
    ...options,
    headers: {
      discount: t('cost.discountRate'),
      invoice: t('cost.invoiceBill'),
      coupon: t('cost.deduction'),
      payment: t('cost.payment'),
    },
    moneyOf: row => ({
      price: amount(row.price),
      coupon: amount(row.coupon),
      invoice: { curr: amount(row.invoiceCurr), prev: amount(row.invoicePrev), est: zeroAmount() },
      payment: { curr: amount(row.paymentCurr), prev: amount(row.paymentPrev) },
    }),
  });
}
