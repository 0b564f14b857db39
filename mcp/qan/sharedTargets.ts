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
interface Targets {
  sharedAccounts?: List<{
    accountId: string;
    accountName: string;
    accountType: string;
    adminName: string;
    rbacAccessId: string;
    /** The filters that are set to what the user sees of it. */
    attributes?: Partial<BillIncludes> | null;
  }>;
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

/**
 * The grants by which the account or organisation of a path is shared with the user, those first that rather cover what
 * is asked: an organisation may be shared as a whole and in parts, and a cost centre with those below it.
 */
export async function grantsFor(engine: EngineClient, path: string): Promise<string[]> {
  const [, kind, id] = /^(prov\/account|domain)\/([^/?]+)/.exec(path) ?? [];
  if (!id) return [];
  const targets = await sharedTargets(engine);
  if (kind === 'domain') {
    const [, unitId] = /\/unit\/([^/?]+)/.exec(path) ?? [];
    const places = [unitId, ''];
    return targets
      .flatMap(({ sharedUnits }) => sharedUnits ?? [])
      .filter(({ domainId }) => domainId === id)
      .toSorted((one, other) => Number(places.includes(other.id ?? '')) - Number(places.includes(one.id ?? '')))
      .map(({ rbacAccessId }) => rbacAccessId);
  }
  const accounts = targets.flatMap(({ sharedAccounts }) => sharedAccounts ?? []);
  return accounts.filter(({ accountId }) => accountId === id).map(({ rbacAccessId }) => rbacAccessId);
}
