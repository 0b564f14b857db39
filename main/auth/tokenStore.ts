import { existsSync, renameSync } from 'node:fs';
import type { EngineToken } from '#bridge/auth.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { userDataPath } from '../desktop.ts';
import { keepSecret, readSecret, removeSecret } from '../secretFiles.ts';
import { getActiveWorkspaceId } from '../workspace/workspaceStore.ts';

const secretName = (workspaceId: string) => `token-${workspaceId}`;

/** The workspace's engine session; undefined when there is none that could be used. */
export function getToken(workspaceId = getActiveWorkspaceId()): EngineToken | undefined {
  if (!workspaceId) return undefined;
  if (workspaceId === LOCAL_WORKSPACE_ID) moveOldFile();
  try {
    const { accessToken, refreshToken } = JSON.parse(
      readSecret(secretName(workspaceId)) ?? '{}',
    ) as Partial<EngineToken>;
    return accessToken && refreshToken ? { accessToken, refreshToken } : undefined;
  } catch {
    return undefined;
  }
}

export function saveToken(token: EngineToken, workspaceId = getActiveWorkspaceId()): void {
  if (!workspaceId) throw new Error('No workspace selected');
  keepSecret(secretName(workspaceId), JSON.stringify(token));
}

export function clearToken(workspaceId = getActiveWorkspaceId()): void {
  if (workspaceId) removeSecret(secretName(workspaceId));
}

/** Before there were several workspaces, one file held the local engine's session. */
function moveOldFile(): void {
  const old = userDataPath('auth', 'workspace-token.dat');
  const current = userDataPath('auth', `${secretName(LOCAL_WORKSPACE_ID)}.dat`);
  if (!existsSync(old) || existsSync(current)) return;
  try {
    renameSync(old, current);
  } catch {
    // The automatic sign-in makes a new session.
  }
}
