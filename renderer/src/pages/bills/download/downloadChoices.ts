import type { ProvAccount } from '#common/accountRecords.ts';
import type { List } from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import type { SharedTargetList } from '#page/api/SharingService.ts';
import { sharedScopes } from '#page/billParts/scope/sharedScopes.ts';

interface Choice {
  id: string;
  name: string;
  /** "" for the user's own. */
  rbacAccessId: string;
  /** Who shared it. */
  owner?: string | undefined;
}

/** An account whose bill can be downloaded: one for each grant. */
export interface DownloadAccount extends Choice {
  /** Provider type. */
  type: string;
  currency: string;
  groups: string[];
  defaultGroupBy: string;
}

/** An organisation whose allocation bill can be downloaded. */
export type DownloadDomain = Choice;

/** Tells the grants of one account or organisation apart. */
export const choiceKey = ({ id, rbacAccessId }: Pick<Choice, 'id' | 'rbacAccessId'>): string =>
  rbacAccessId ? `${id}::${rbacAccessId}` : id;

interface Sharer {
  adminName?: string;
  adminEmail?: string;
  adminId?: string;
}
const ownerOf = ({ adminName, adminEmail, adminId }: Sharer) => adminName || adminEmail || adminId;

/** The user's own accounts, then those that others share. */
export function downloadAccounts(
  own: List<ProvAccount> | undefined,
  shared: SharedTargetList | null | undefined,
): DownloadAccount[] {
  return [
    ...(own ?? []).map(account => ({
      id: account.id,
      name: account.name,
      type: account.type,
      currency: currencyOf(account),
      groups: account.groups ?? [],
      defaultGroupBy: account.defaultGroupBy || 'total',
      rbacAccessId: '',
    })),
    ...sharedScopes(shared).accounts.map(account => ({
      id: account.accountId,
      name: account.accountName || account.accountId,
      type: account.accountType,
      currency: currencyOf(account),
      groups: account.groups ?? [],
      defaultGroupBy: account.defaultGroupBy || 'total',
      rbacAccessId: account.rbacAccessId,
      owner: ownerOf(account),
    })),
  ];
}

/** The user's own organisations, then those that others share as a whole. */
export function downloadDomains(
  own: List<{ id: string; name: string }> | undefined,
  shared: SharedTargetList | null | undefined,
): DownloadDomain[] {
  return [
    ...(own ?? []).map(({ id, name }) => ({ id, name, rbacAccessId: '' })),
    ...sharedScopes(shared)
      .units.filter(({ id }) => !id)
      .map(unit => ({
        id: unit.domainId,
        name: unit.domainName || unit.domainId,
        rbacAccessId: unit.rbacAccessId,
        owner: ownerOf(unit),
      })),
  ];
}

export const sharingTeams = (shared: SharedTargetList | null | undefined) =>
  (shared?.teamTargetsList ?? []).filter(({ sharedAccounts }) => (sharedAccounts ?? []).length > 0);
