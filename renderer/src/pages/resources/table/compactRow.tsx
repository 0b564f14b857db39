import type { ReactNode } from 'react';
import type { InventoryResource } from '#common/inventoryRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { FlagMeta } from '../cells/flags.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { StatusCell } from '../cells/StatusCell.tsx';
import type { CompactRowSpec } from './CompactResourceRow.tsx';
import { MonthPayment } from './MonthPayment.tsx';

export interface CompactRowParts {
  /** Stand after the account and the region. */
  facts: readonly string[];
  /** Of products whose state matters. */
  isOn?: boolean;
  /** Where the row's own text says less. */
  status?: string;
  regionName?: string | undefined;
  /** Stands before the flags. */
  badge?: ReactNode;
  /** Drawn paler. */
  dimmed?: boolean;
}

/** What the products' rows have in common where there is no room for a table. */
export const compactRow = (
  row: InventoryResource,
  title: string,
  meta: FlagMeta,
  { facts, isOn, status = row.status, regionName = row.regionName, badge, dimmed = false }: CompactRowParts,
): CompactRowSpec => ({
  logo: <ProviderLogo type={row.provider} size="sm" />,
  title,
  subtitle: [row.accountName || row.accountId, regionName || '—', ...facts].join(' · '),
  right: (
    <span className="flex flex-col items-end gap-1">
      <MonthPayment row={row} />
      {isOn !== undefined && <StatusCell status={status} isOn={isOn} />}
    </span>
  ),
  badges: (
    <span className="flex items-center gap-1.5">
      {badge}
      {/* The status says already that it is stopped. */}
      <FlagsCell flags={row.flags?.filter(flag => flag !== 'stopped')} meta={meta} />
    </span>
  ),
  dimmed,
});
