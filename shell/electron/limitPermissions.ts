import type { Session, WebContents } from 'electron';

/** What a page may do without being asked; the platform would allow it everything. */
const ALLOWED = new Set([
  'fullscreen',
  'clipboard-sanitized-write',
  // Sign-in pages want their cookies inside other sites, which get them in any case.
  'storage-access',
  'top-level-storage-access',
]);

/** `hearAddress` is told where pages lead that is no page, as to a mail address; the platform itself opens nothing. */
export function limitPermissions(
  session: Session,
  hearAddress?: (contents: WebContents, address: string) => void,
): void {
  session.setPermissionRequestHandler((contents, permission, answer, details) => {
    answer(ALLOWED.has(permission));
    if ('externalURL' in details && details.externalURL) hearAddress?.(contents, details.externalURL);
  });
  // What a check allows is never asked for.
  session.setPermissionCheckHandler((_contents, permission) => ALLOWED.has(permission));
}
