/** The one workspace that is always there. */
export const LOCAL_WORKSPACE_ID = 'local';

/** A remote workspace takes no writes unless the user has said so. */
export function isWorkspaceReadOnly(workspace: { type: string; readOnly?: boolean | undefined }): boolean {
  return workspace.type === 'remote' && workspace.readOnly !== false;
}

/** Where a route of each kind is reached when its port isn't named. */
export const ROUTE_PORTS = { none: 0, http: 8080, socks5: 1080, ssh: 22 };

export function isProxyActive(proxy: { kind: string; enabled?: boolean | undefined } | null | undefined): boolean {
  return !!proxy && proxy.kind !== 'none' && proxy.enabled !== false;
}
