/** The open view, as the scope of a new report. */
export type ReportFixedScope =
  /** `isFiltered`: the view shows a part of the account's bill, which no report does. */
  | { scope: 'aBill'; label: string; accountId: string; isFiltered?: boolean }
  | { scope: 'pBill'; label?: string; allAccounts: true }
  /** Without a cost centre: the whole organisation. */
  | { scope: 'uBill'; label: string; domainId: string; rulesetId: string; unitId?: string };
