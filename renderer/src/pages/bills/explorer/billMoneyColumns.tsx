import type { TFunction } from 'i18next';
import type { BillMoney } from '#common/billRecords.ts';
import { discountRate, EPSILON } from '#common/money.ts';
import { DiscountChipDetail } from '#page/components/table/DiscountChipDetail.tsx';
import { MoneyCell } from '#page/components/table/MoneyCell.tsx';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';

interface MoneyColumnsOptions {
  /** Looks up the namespace "bills". */
  t: TFunction<'bills'>;
  currency: string;
  /** Leaves the change of the payment out. */
  compact?: boolean;
  sizes?: Partial<Record<'discount' | 'invoice' | 'coupon' | 'payment', number>>;
}

/** The columns in which tables of groups and of detail rows show their money. */
export function billMoneyColumns<Row extends BillMoney>({
  t,
  currency,
  compact = false,
  sizes = {},
}: MoneyColumnsOptions): TableColumnDef<Row>[] {
  const column = tableColumns<Row>();
  const total = (amount?: { total?: number } | null) => amount?.total ?? 0;
  const sized = (id: keyof typeof sizes) => (sizes[id] ? { size: sizes[id] } : {});
  return [
    column.accessor(row => discountRate(total(row.price), total(row.invoice?.curr)), {
      id: 'discount',
      header: t('groupTable.discount'),
      cell: ({ getValue, row: { original } }) => {
        const [price, invoice] = [total(original.price), total(original.invoice?.curr)];
        const discountAmount = Math.max(0, price - invoice);
        return <DiscountChipDetail {...{ rate: getValue(), price, invoice, discountAmount, currency }} />;
      },
      meta: { align: 'center' },
      ...sized('discount'),
    }),
    column.accessor(row => total(row.invoice?.curr), {
      id: 'invoice',
      header: t('groupTable.invoice'),
      cell: ({ getValue, row: { original } }) => (
        <MoneyCell value={getValue()} previous={total(original.invoice?.prev)} currency={currency} />
      ),
      meta: { align: 'right', filterVariant: 'range', filterUnit: currency },
      ...sized('invoice'),
    }),
    column.accessor(row => total(row.coupon), {
      id: 'coupon',
      header: t('groupTable.coupon'),
      cell: ({ getValue }) =>
        getValue() > EPSILON ? (
          <MoneyCell value={getValue()} currency={currency} />
        ) : (
          <span className="text-muted-foreground">{'—'}</span>
        ),
      meta: { align: 'right' },
      ...sized('coupon'),
    }),
    column.accessor(row => total(row.payment?.curr), {
      id: 'payment',
      header: t('groupTable.payment'),
      cell: ({ getValue, row: { original } }) => (
        <MoneyCell
          pill
          value={getValue()}
          previous={compact ? undefined : total(original.payment?.prev)}
          currency={currency}
        />
      ),
      meta: { align: 'right', filterVariant: 'range', filterUnit: currency },
      ...sized('payment'),
    }),
  ];
}
