/** The header under which data travels that another user shared. */
export function rbacHeaders(rbacAccessId?: string | null): Record<string, string> | undefined {
  return rbacAccessId ? { 'X-Rbac-Access-ID': rbacAccessId } : undefined;
}
