import type { InventoryResource } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

/** What a resource costs this month. One that costs nothing, or has no bill yet, steps back. */
export function MonthPayment({ row: { monthPayment = 0, currency } }: { row: InventoryResource }) {
  const amount = monthPayment ?? Number.NaN;
  return (
    <span className={cn('tnum', amount > 0 ? 'font-semibold' : 'text-muted-foreground')}>
      <MoneyFigures text={formatCurrency(amount, currency)} />
    </span>
  );
}
