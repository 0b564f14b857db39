import type { BillIncludes, Metric } from '#common/billRecords.ts';

/** An alert subscription as the engine lists it. */
export interface AnomalySubscription {
  id: string;
  title: string;
  granularity?: string;
  groupBy?: string;
  groupKey?: string;
  billType?: Metric;
  /** Written as `toCurrency`. */
  currency?: string;
  toCurrency?: string;
  isDetail?: boolean;
  /** The channel; written as `webhookId`. */
  webhook?: { id: string; name: string; type: string; emailProps?: { to?: string | string[] | null } | null } | null;
  webhookId?: string;
  checkAllGroups?: boolean;
  includes?: BillIncludes | null;
  /** Subscriptions of organisations. */
  domainId?: string;
  unitId?: string;
  rulesetId?: string;
  rbacAccessId?: string;
}

export interface AnomalyAlertEvent {
  id: string;
  alertedAt: string;
  month?: string;
  groupKey?: string;
  success?: boolean;
}

/** The account of what drove an anomaly; older engines send it as an HTML text. */
export interface AnomalyCauseAnswer {
  report?: AnomalyCauseReport | null;
  markdown?: string;
}

export interface AnomalyCauseReport {
  timestamp: string;
  accountName?: string;
  accountType?: string;
  groupKey?: string;
  currency?: string;
  onDemand?: AnomalyCauseSection | null;
  subscription?: AnomalyCauseSection | null;
}

export interface AnomalyCauseSection {
  isAnomaly: boolean;
  payment: string;
  /** An amount as text, with a mark of its direction. */
  changeAmount: string;
  contributors?: AnomalyContributor[] | null;
}

export interface AnomalyContributor {
  name: string;
  anomalyAmount: string;
  contributionPct: number;
  usageAnomaly?: string;
  usageUnit?: string;
  accountList?: ContributorAccount[] | null;
  chargeItemList?: ContributorChargeItem[] | null;
}

export interface ContributorAccount {
  account?: { id: string; name: string; type: string } | null;
  name: string;
  anomalyAmount: string;
  chargeItemList?: ContributorChargeItem[] | null;
}

export interface ContributorChargeItem {
  name: string;
  chargeItem?: string;
  service?: string;
  anomalyAmount: string;
  usageAnomaly?: string;
  usageUnit?: string;
}
