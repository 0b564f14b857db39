import type { DimensionFilter, List, TimePeriod } from '#common/billRecords.ts';

export interface EmailProps {
  /** Sends through the engine's own mail server. The engine spells it so. */
  useSystemSmpt: boolean;
  smtpHost: string;
  /** 0 when unset. */
  smtpPort: number;
  smtpUsername: string;
  smtpPassword: string;
  from: string;
  /** As the user typed it. */
  to: string;
  cc: List<string>;
  bcc: List<string>;
}

export const emptyEmailProps = (): EmailProps => ({
  useSystemSmpt: true,
  smtpHost: '',
  smtpPort: 0,
  smtpUsername: '',
  smtpPassword: '',
  from: '',
  to: '',
  cc: [],
  bcc: [],
});

/** Where the engine can send bills and alerts. */
export interface NotificationChannel {
  id: string;
  name: string;
  /** One of `WEBHOOK_TYPE_LIST`. */
  type: string;
  desc?: string;
  /** Code of an interface language. */
  language?: string;
  url?: string;
  /** Signs what is sent to a robot. */
  secret?: string;
  enabled: boolean;
  /** Gets the engine's own alerts, too. */
  notify?: boolean;
  emailProps?: EmailProps | null;
}

/** What an editor sends of a channel; its switches have calls of their own. */
export interface ChannelFields {
  type: string;
  language: string;
  name: string;
  desc: string;
  url: string;
  secret: string;
  emailProps: EmailProps;
}

/** The engine's own mail server. */
export interface SmtpDefault {
  enabled: boolean;
  host?: string;
  port?: number;
  username?: string;
  from?: string;
}

/** What bill reports can cover, in the order in which it is offered. The inventory adds "resource". */
export const REPORT_SCOPES = ['aBill', 'pBill', 'uBill', 'aBillRbac', 'uBillRbac'] as const;
export type ReportScope = (typeof REPORT_SCOPES)[number];

/** An account within a report. */
export interface NfAccount {
  accountId: string;
  groupBy: string;
  /** False only where no account is named. */
  enabled: boolean;
  accountType: string;
  accountName: string;
  groupByList: List<string>;
}

export const emptyNfAccount = (): NfAccount => ({
  accountId: '',
  groupBy: '',
  enabled: false,
  accountType: '',
  accountName: '',
  groupByList: [],
});

/** An organisation or one of its cost centres within a report. */
export interface NfDomain {
  domainId: string;
  /** The ruleset's id. */
  ruleset: string;
  /** "" for the whole organisation. */
  unitId: string;
  domainName: string;
  unitName: string;
}

export const emptyNfDomain = (): NfDomain => ({ domainId: '', ruleset: '', unitId: '', domainName: '', unitName: '' });

export interface NfPayload {
  accounts: List<NfAccount>;
  account: NfAccount;
  domain: NfDomain;
  /** The grant of a shared target, else "". */
  rbacAccessId: string;
  toCurrency: string;
}

/** What an editor sends of a report; its switch has a call of its own. */
export interface ReportFields {
  type: string;
  name: string;
  /** A cron text. */
  spec: string;
  payload: NfPayload;
  /** "" follows the channel. */
  language: string;
}

/** A report that a channel gets on a schedule. */
export interface ReportSubscription extends Omit<ReportFields, 'payload' | 'language'> {
  id: string;
  language?: string;
  enabled: boolean;
  /** Stored reports may lack any part of it. */
  payload?: { [Part in keyof NfPayload]?: NfPayload[Part] | null } | null;
}

/** A view of a bill, as the engine needs it to send the same figures. */
export interface NotifyPayload {
  topic: 'ABill' | 'ABillHistory' | 'ABillGroup' | 'PBill' | 'PBillHistory' | 'UBill' | 'UBillHistory';
  accountId: string;
  groupBy: string;
  /** "" for the whole bill. */
  groupKey: string;
  timePeriod: TimePeriod;
  granularity: string;
  dims: DimensionFilter[];
  tag?: DimensionFilter | null | undefined;
  toCurrency: string;
  /** The organisation's topics alone. */
  domainId?: string;
  rulesetId?: string;
  unitId?: string;
}
