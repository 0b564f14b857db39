/** The open view, as the scope of a new report. */
export type ReportFixedScope =
  | { scope: 'aBill'; label: string; accountId: string }
  | { scope: 'pBill'; label?: string; allAccounts: true }
  /** Without a cost centre: the whole organisation. */
  | { scope: 'uBill'; label: string; domainId: string; rulesetId: string; unitId?: string };
