import type { TFunction } from 'i18next';
import type { ProxySecrets, SharedDb, WorkspaceProxy } from '#bridge/workspace.ts';

const FAILURES = ['invalid', 'route', 'authentication', 'database', 'permission'];

/** Tries a team's database as it is entered. The failure's text says where the way ends. */
export async function testSharedConnection(
  t: TFunction,
  conn: SharedDb,
  proxy: WorkspaceProxy,
  secrets: ProxySecrets,
  options: { workspaceId?: string; password?: string | undefined },
): Promise<{ ok: true; fingerprint?: string | undefined } | { ok: false; text: string }> {
  const answer = await window.qan.workspace
    .testSharedConnection(conn, proxy, secrets, options)
    .catch(() => ({ ok: false as const, error: '' }));
  if (answer.ok) return answer;
  const code = FAILURES.includes(answer.error) ? answer.error : 'connection';
  return { ok: false, text: t(`common:workspace.connectionTest.${code}`) };
}
