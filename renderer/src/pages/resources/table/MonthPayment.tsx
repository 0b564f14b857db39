import type { InventoryResource } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

/** What a resource costs this month. One that costs nothing steps back. */
export function MonthPayment({ row: { monthPayment = 0, currency } }: { row: InventoryResource }) {
  return (
    <span className={cn('tnum', monthPayment > 0 ? 'font-semibold' : 'text-muted-foreground')}>
      <MoneyFigures text={formatCurrency(monthPayment, currency)} />
    </span>
  );
}
