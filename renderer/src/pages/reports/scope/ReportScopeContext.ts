import type { ProvAccount } from '#common/accountRecords.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';

/** What the targets of reports are looked up in. */
export interface ReportScopeContext {
  accountMap: ReadonlyMap<string, ProvAccount>;
  /** The accounts are known: one that isn't among them is gone. */
  accountsReady: boolean;
  /** By the grant's access id. */
  sharedAccounts: ReadonlyMap<string, SharedAccountTarget>;
  sharedAccountsByAccountId: ReadonlyMap<string, SharedAccountTarget>;
  /** By the grant's access id. */
  sharedUnits: ReadonlyMap<string, SharedUnitTarget>;
  sharedUnitsByUnitId: ReadonlyMap<string, SharedUnitTarget>;
  sharedReady: boolean;
  /** Names by id. */
  domainMap: ReadonlyMap<string, string>;
  unitMap: ReadonlyMap<string, string>;
}
