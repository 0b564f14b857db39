import type { DimensionFilter, Metric } from '#common/billRecords.ts';

export type PanelDataKind =
  | 'vIzoze'
  | 'pBills'
  | 'dBills'
  | 'chargeItemBills'
  | 'chargeItemUsage'
  | 'chargeItemUsageGroup';

/**
 * What a panel shows; stored with it. A change of kind keeps every field, so that each kind takes over what it
 * understands and leaves the rest alone.
 */
export interface PanelDataSource {
  type: PanelDataKind;
  /** The account once more, for those who read stored dashboards. */
  uniqId: string;
  /** "" while none is chosen. */
  accountId: string;
  /** The grant of a shared account or organisation; "" for the user's own. */
  rbacAccessId: string;
  isFilterSupported: boolean;
  /** How the amounts are divided; absent: not at all. */
  groupBy?: string | undefined;
  /** Absent: payment. */
  metric?: Metric | undefined;
  filterDimensions: DimensionFilter[];
  filterTags?: DimensionFilter | undefined;
  serviceName?: string | undefined;
  chargeItemName?: string | undefined;
  /** The organisation. */
  domainId?: string | undefined;
  rulesetId?: string | undefined;
}

/** Of panels without an account, or while none is chosen. */
export const noAccount = {
  uniqId: '',
  accountId: '',
  rbacAccessId: '',
  isFilterSupported: true,
  filterDimensions: [],
};

/** Whether enough is chosen to ask the engine for it. */
export function isComplete({ type, accountId, serviceName, domainId }: PanelDataSource): boolean {
  switch (type) {
    case 'pBills':
      return true;
    case 'dBills':
      return Boolean(domainId);
    case 'vIzoze':
      return Boolean(accountId);
    case 'chargeItemBills':
    case 'chargeItemUsage':
    case 'chargeItemUsageGroup':
      return Boolean(accountId && serviceName);
  }
}
