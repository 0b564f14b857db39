// The addresses of the scopes, below a section's base path.

export const withGrant = (path: string, grant?: string | null): string =>
  grant ? `${path}?grant=${encodeURIComponent(grant)}` : path;

export function accountPath(basePath: string, accountId: string, grant?: string): string {
  return withGrant(`${basePath}/account/${encodeURIComponent(accountId)}`, grant);
}

/** `unitId`: empty for the whole organisation. */
export function domainPath(basePath: string, domainId: string, unitId?: string, grant?: string): string {
  const unit = unitId ? `/unit/${encodeURIComponent(unitId)}` : '';
  return withGrant(`${basePath}/domain/${encodeURIComponent(domainId)}${unit}`, grant);
}

/** The segment of a path that follows a name: "unit" gives 7 of /bills/domain/3/unit/7. */
export function segmentAfter(pathname: string, name: string): string {
  const segments = pathname.split('/');
  const at = segments.indexOf(name);
  const segment = (at >= 0 && segments[at + 1]) || '';
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
