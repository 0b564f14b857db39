import type { ReactNode } from 'react';
import type { InventoryResource } from '#common/inventoryRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { StatusCell } from '../cells/StatusCell.tsx';
import type { CompactRowSpec } from './CompactResourceRow.tsx';
import { MonthPayment } from './MonthPayment.tsx';

interface CompactRowParts {
  title: string;
  /** Stand after the account and the region. */
  facts: readonly string[];
  /** Of products whose state matters. */
  isOn?: boolean;
  badges: ReactNode;
}

/** What the products' rows have in common where there is no room for a table. */
export const compactRow = (
  row: InventoryResource,
  { title, facts, isOn, badges }: CompactRowParts,
): CompactRowSpec => ({
  logo: <ProviderLogo type={row.provider} size="sm" />,
  title,
  subtitle: [row.accountName || row.accountId, row.regionName || '—', ...facts].join(' · '),
  right: (
    <span className="flex flex-col items-end gap-1">
      <MonthPayment row={row} />
      {isOn !== undefined && <StatusCell status={row.status} isOn={isOn} />}
    </span>
  ),
  badges,
});
