import type { List } from '#common/billRecords.ts';
import type { EngineClient } from './engineClient.ts';

interface SharedUnit {
  id: string;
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

/** The grant by which the account or organisation of a path is shared with the user, if it is. */
export async function grantFor(engine: EngineClient, path: string): Promise<string | undefined> {
  const [, kind, id] = /^(prov\/account|domain)\/([^/?]+)/.exec(path) ?? [];
  if (!id) return undefined;
  const targets = await sharedTargets(engine);
  if (kind === 'domain') {
    const units = targets.flatMap(({ sharedUnits }) => sharedUnits ?? []).filter(({ domainId }) => domainId === id);
    return (units.find(unit => unit.id && path.includes(`/unit/${unit.id}`)) ?? units[0])?.rbacAccessId;
  }
  const accounts = targets.flatMap(({ sharedAccounts }) => sharedAccounts ?? []);
  return accounts.find(({ accountId }) => accountId === id)?.rbacAccessId;
}
