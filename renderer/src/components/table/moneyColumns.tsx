import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { BillMoney } from '#common/billRecords.ts';
import { discountRate, EPSILON } from '#common/money.ts';
import { NoValue } from '../NoValue.tsx';
import type { ColumnMeta } from './ColumnMeta.ts';
import { DiscountChipDetail } from './DiscountChipDetail.tsx';
import { MoneyCell } from './MoneyCell.tsx';
import { type TableColumnDef, tableColumns } from './useTableModel.ts';
import { billTotals } from './billTotals.ts';

export type MoneyColumnId = 'discount' | 'invoice' | 'coupon' | 'payment';

/** The columns are headed by the texts of the bills' tables, which `t` looks up in "bills", or by others. */
type Headings =
  | { t: TFunction<'bills'>; headers?: undefined }
  | { t?: undefined; headers: Record<MoneyColumnId, string> };

type MoneyColumnsOptions<Row> = Headings & {
  /** Of rows that name none. */
  currency: string;
  /** Absent, or without data: the row has no money to show. */
  moneyOf: (row: Row) => (Partial<BillMoney> & { currency?: string; noData?: boolean }) | undefined;
  /** Shows the change since the period before. */
  withChange?: boolean | ((row: Row, column: 'invoice' | 'payment') => boolean);
  /** Sets the columns apart, in a table with room to spare. */
  roomy?: boolean;
  meta?: Partial<Record<MoneyColumnId, ColumnMeta>>;
  /** Shows coupons that were taken back, too. */
  signedCoupon?: boolean;
  sortable?: Partial<Record<MoneyColumnId, boolean>>;
  /** Puts something around an amount. */
  wrap?: ((column: 'invoice' | 'coupon' | 'payment', cell: ReactNode, row: Row) => ReactNode) | undefined;
};

const ROOMY: Record<MoneyColumnId, number> = { discount: 110, invoice: 160, coupon: 110, payment: 170 };

/** What a line of a bill costs: discount, invoice, coupon and payment. */
export function moneyColumns<Row extends object>({
  t,
  headers,
  currency,
  moneyOf,
  withChange = true,
  roomy = false,
  meta = {},
  signedCoupon = false,
  sortable = {},
  wrap = (_, cell) => cell,
}: MoneyColumnsOptions<Row>): TableColumnDef<Row>[] {
  const column = tableColumns<Row>();
  const make = (
    id: MoneyColumnId,
    valueOf: (totals: ReturnType<typeof billTotals>) => number,
    cell: (totals: ReturnType<typeof billTotals>, currency: string, row: Row) => ReactNode,
  ) =>
    column.accessor(row => valueOf(billTotals(moneyOf(row))), {
      id,
      header: headers ? headers[id] : t(`groupTable.${id}`),
      enableSorting: sortable[id] ?? true,
      ...(roomy && { size: ROOMY[id] }),
      cell: ({ row: { original } }) => {
        const money = moneyOf(original);
        return money && !money.noData ? cell(billTotals(money), money.currency || currency, original) : <NoValue />;
      },
      meta: { align: 'right', ...meta[id] },
    });
  const changing = (id: 'invoice' | 'payment', pill: boolean) =>
    make(
      id,
      totals => totals[id].curr,
      (totals, of, row) => {
        const { curr, prev } = totals[id];
        const compared = typeof withChange === 'function' ? withChange(row, id) : withChange;
        return wrap(
          id,
          <MoneyCell pill={pill} value={curr} previous={compared ? prev : undefined} currency={of} />,
          row,
        );
      },
    );
  return [
    make(
      'discount',
      ({ price, invoice }) => discountRate(price, invoice.curr),
      ({ price, invoice: { curr: invoice } }, of) => (
        <DiscountChipDetail
          rate={discountRate(price, invoice)}
          price={price}
          invoice={invoice}
          discountAmount={Math.max(0, price - invoice)}
          currency={of}
        />
      ),
    ),
    changing('invoice', false),
    make(
      'coupon',
      ({ coupon }) => coupon,
      ({ coupon }, of, row) => {
        const given = signedCoupon ? Math.abs(coupon) : coupon;
        return wrap('coupon', given > EPSILON ? <MoneyCell value={coupon} currency={of} /> : <NoValue />, row);
      },
    ),
    changing('payment', true),
  ];
}
