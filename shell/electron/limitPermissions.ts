import type { Session } from 'electron';

/** What a page may do without being asked; the platform would allow it everything. */
const ALLOWED = new Set([
  'fullscreen',
  'clipboard-sanitized-write',
  // Sign-in pages want their cookies inside other sites, which get them in any case.
  'storage-access',
  'top-level-storage-access',
]);

export function limitPermissions(session: Session): void {
  session.setPermissionRequestHandler((_contents, permission, answer) => answer(ALLOWED.has(permission)));
  // What a check allows is never asked for.
  session.setPermissionCheckHandler((_contents, permission) => ALLOWED.has(permission));
}
