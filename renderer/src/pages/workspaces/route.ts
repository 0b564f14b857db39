// The drafts of addresses and routes, as the editors and the add dialogs share them.
import type { ProxySecretFlags, ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { isPort } from '#common/isPort.ts';
import { ROUTE_PORTS } from '#common/workspaceRules.ts';

/** Of a workspace that has none, or isn't stored yet. */
export const NO_SECRETS: ProxySecretFlags = { hasPassword: false, hasPassphrase: false, hasKeyContent: false };

/** Another server has another host key. */
export const unpinned = (proxy: WorkspaceProxy): WorkspaceProxy => ({ ...proxy, hostFingerprint: undefined });

export const withKind = (proxy: WorkspaceProxy, kind: WorkspaceProxy['kind']): WorkspaceProxy =>
  unpinned({ ...proxy, kind, port: ROUTE_PORTS[kind] });

/** A console's address as it is typed, or copied from a page of it with its "?…". */
export const engineAddress = (typed: string) => typed.trim().replace(/[?#].*$/s, '');

/** An address that carries a login would show it wherever the address is shown. */
export function isEngineAddress(address: string): boolean {
  const url = URL.parse(address.trim());
  return !!url && /^https?:$/.test(url.protocol) && !url.username && !url.password;
}

/** Whether enough is known to try the route. */
export function isRouteReady(proxy: WorkspaceProxy, secrets: ProxySecrets, flags = NO_SECRETS): boolean {
  const hasSecret = (typed: string | undefined, isStored: boolean) => (typed === undefined ? isStored : typed !== '');
  const { kind, host, port, username, sshAuth = 'key', sshKeyPath } = proxy;
  if (kind === 'none') return true;
  if (!host?.trim() || !port || !isPort(port)) return false;
  if (kind !== 'ssh') return true;
  if (!username?.trim()) return false;
  if (sshAuth === 'agent') return true;
  if (sshAuth === 'password') return hasSecret(secrets.password, flags.hasPassword);
  return !!sshKeyPath?.trim() || hasSecret(secrets.keyContent, flags.hasKeyContent);
}

/** A draft as the host takes it, pinned to the server that a test has seen. */
export function effectiveRoute(proxy: WorkspaceProxy, fingerprint: string | undefined): WorkspaceProxy {
  const route = { ...proxy, enabled: proxy.kind !== 'none' };
  return fingerprint ? { ...route, hostFingerprint: fingerprint } : route;
}

/** The route of a new workspace. */
export function newRoute(proxy: WorkspaceProxy): WorkspaceProxy | undefined {
  if (proxy.kind === 'none') return undefined;
  return { ...proxy, enabled: true, sshAuth: proxy.kind === 'ssh' ? (proxy.sshAuth ?? 'key') : undefined };
}
