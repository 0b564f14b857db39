import type { List } from './billRecords.ts';

/** When an account is synced. */
export interface CronSpec {
  enabled?: boolean;
  /** Minute, hour, day of month, "*", "*". */
  spec?: string;
  /** The engine's own mark; the page sends back what it read. */
  scheduled?: boolean;
}

export type VTagKeyMode = 'dim' | 'resource';

export interface AccountExtension {
  fromReseller?: boolean;
  /** How each virtual tag is assigned in this account, by the tag's id. */
  vtagKeyMode?: Record<string, VTagKeyMode>;
  [setting: string]: unknown;
}

/** A cloud account. */
export interface ProvAccount {
  id: string;
  name: string;
  /** Provider type. */
  type: string;
  desc?: string;
  location?: string;
  currency: string;
  defaultGroupBy: string;
  /** Dimensions, and the marks "total", "tag" and "vtag". */
  groups?: List<string>;
  cronSpec?: CronSpec;
  resourceCronSpec?: CronSpec;
  /** What is stored of the credentials; secrets are masked. Writes call it `credential`. */
  credentials?: Record<string, string> | null;
  ext?: AccountExtension | null;
  locked?: boolean;
  /** Months whose bills are locked, YYYY-MM. */
  billLockMonthly?: List<string>;
  billApi?: string;
  hasResourceBill?: boolean;
  isFilterSupported?: boolean;
  userId?: string;
  createdAt?: string;
  updatedAt?: string;
  /** Only on accounts that another user shared. */
  rbacAccessId?: string;
}

export interface CredField {
  name: string;
  required?: boolean;
  example?: string;
  /** "password": a secret. */
  type?: string;
}

export interface BillApi {
  id: string;
  api: string;
  descZH?: string;
  descEN?: string;
  linkZH?: string;
  linkEN?: string;
}

/** What an account of one provider needs and offers. */
export interface ProviderDef {
  name: string;
  credFields: CredField[];
  location?: List<{ name: string; default?: boolean | string }>;
  groups?: List<string>;
  billApi?: List<BillApi>;
}
