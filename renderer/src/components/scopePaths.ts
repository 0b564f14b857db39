// The addresses of the scopes, below a section's base path.
import { pathTo } from '#common/pathTo.ts';

export const withGrant = (path: string, grant?: string | null): string =>
  grant ? pathTo`${path}?grant=${grant}` : path;

export function accountPath(basePath: string, accountId: string, grant?: string): string {
  return withGrant(pathTo`${basePath}/account/${accountId}`, grant);
}

/** `unitId`: empty for the whole organisation. */
export function domainPath(basePath: string, domainId: string, unitId?: string, grant?: string): string {
  const domain = pathTo`${basePath}/domain/${domainId}`;
  return withGrant(unitId ? pathTo`${domain}/unit/${unitId}` : domain, grant);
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
