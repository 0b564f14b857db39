import type { BillIncludes, List } from '#common/billRecords.ts';
import type { EngineClient } from './engineClient.ts';

interface SharedUnit {
  /** Absent or empty: the whole organisation. */
  id?: string;
  name: string;
  domainId: string;
  domainName: string;
  adminName: string;
  rbacAccessId: string;
}
interface SharedAccount {
  accountId: string;
  accountName: string;
  accountType: string;
  adminName: string;
  rbacAccessId: string;
  /** The filters that are set to what the user sees of it. */
  attributes?: Partial<BillIncludes> | null;
}
interface Targets {
  sharedAccounts?: List<SharedAccount>;
  sharedUnits?: List<SharedUnit>;
}

/** What others share with the user, themselves or through a team. */
export async function sharedTargets(engine: EngineClient): Promise<Targets[]> {
  const { userTargets, teamTargetsList } = await engine.read<{
    userTargets?: Targets | null;
    teamTargetsList?: List<Targets>;
  }>('shared/targets');
  return [userTargets ?? {}, ...(teamTargetsList ?? [])];
}

export const isPart = ({ attributes }: SharedAccount): boolean =>
  Boolean(attributes?.tag?.key || attributes?.dimensions?.some(({ values }) => values.length > 0));

/** The accounts among them. One that a grant shows whole is named once, whatever else shows it, or parts of it. */
export async function sharedAccounts(engine: EngineClient): Promise<SharedAccount[]> {
  const accounts = (await sharedTargets(engine)).flatMap(({ sharedAccounts: shared }) => shared ?? []);
  const whole = new Map(accounts.filter(account => !isPart(account)).map(account => [account.accountId, account]));
  return accounts.filter(account => (whole.get(account.accountId) ?? account) === account);
}

/**
 * The grants by which the account or organisation of a path is shared with the user, those first that rather cover what
 * is asked: an organisation may be shared as a whole and in parts, and a cost centre with those below it.
 */
export async function grantsFor(engine: EngineClient, path: string): Promise<string[]> {
  const [, kind, id] = /^(prov\/account|domain)\/([^/?]+)/.exec(path) ?? [];
  if (!id) return [];
  if (kind === 'domain') {
    const [, unitId] = /\/unit\/([^/?]+)/.exec(path) ?? [];
    const places = [unitId, ''];
    return (await sharedTargets(engine))
      .flatMap(({ sharedUnits }) => sharedUnits ?? [])
      .filter(({ domainId }) => domainId === id)
      .toSorted((one, other) => Number(places.includes(other.id ?? '')) - Number(places.includes(one.id ?? '')))
      .map(({ rbacAccessId }) => rbacAccessId);
  }
  return (await sharedAccounts(engine))
    .filter(({ accountId }) => accountId === id)
    .map(({ rbacAccessId }) => rbacAccessId);
}
