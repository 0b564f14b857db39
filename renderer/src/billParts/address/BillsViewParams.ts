/**
 * The query parameters in which a bill view keeps its period and choices. Tabs are saved with their address, so
 * every form that was ever written must still be understood.
 */
export interface BillsViewParams {
  /** The view tab; absent: the scope's home tab. */
  tab: string;
  /** The access id through which another user's account or cost centre is shown. */
  grant: string;
  report: string;

  /** A period key that isn't a single month. */
  period: string;
  /** YYYY-MM */
  month: string;
  /** YYYY-MM-DD, with `type` "smbd". */
  day: string;
  /** "smb": the bill of `month`; "smbd": the bill of `day`. */
  type: string;
  /** A span by days or months; only read. */
  start: string;
  end: string;
  /** Read by no view. */
  view: string;

  currency: string;
  /** "invoice"; absent: payment. */
  billType: string;
  /** What `billType` was once called for all accounts; only read. */
  kind: string;
  /** What it was called in an account's dashboard; only read. */
  metric: string;
  groupBy: string;
  /** Account views: the filters by dimension and the one by tag, as JSON. */
  dims: string;
  tag: string;
  service: string;
  /** All accounts: the virtual tag by which the explorer takes the bill apart. */
  vtag: string;
  aiAccount: string;
  acct: string;
}

/** What changes in an address; null removes a parameter. `Own`: further ones, of views outside the bills. */
export type AddressPatch<Own extends string = never> = {
  [Name in keyof BillsViewParams | Own]?: string | null | undefined;
};
