// The engines that the user can work against, in "workspaces.json", and the one that is selected in this run.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { NewWorkspace, SharedDb, Workspace, WorkspacePatch, WorkspaceProxy } from '#bridge/workspace.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { userDataPath } from '../desktop.ts';
import { writeJson } from '../files.ts';

export const LOCAL_WORKSPACE: Workspace = { id: LOCAL_WORKSPACE_ID, name: 'Local', type: 'local' };
const LEGACY_LOCAL_NAME = '本地';

interface WorkspaceFile {
  /** The local workspace first, the others in the order in which they were added. */
  workspaces: Workspace[];
  /** The one selected last, in this run or an earlier one. */
  activeWorkspaceId: string;
}

const workspaceFile = () => userDataPath('workspace', 'workspaces.json');

let content: WorkspaceFile | undefined;
let selectedId = '';

function get(): WorkspaceFile {
  content ??= read();
  return content;
}

function read(): WorkspaceFile {
  try {
    return normalize(JSON.parse(readFileSync(workspaceFile(), 'utf8')) as WorkspaceFile);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code !== 'ENOENT') console.error('[workspace] The list of workspaces can’t be read:', error);
    return { workspaces: [LOCAL_WORKSPACE], activeWorkspaceId: LOCAL_WORKSPACE_ID };
  }
}

function normalize({ workspaces, activeWorkspaceId }: WorkspaceFile): WorkspaceFile {
  const others = workspaces.filter(({ type }) => type === 'remote' || type === 'shared');
  const stored = workspaces.find(({ id }) => id === LOCAL_WORKSPACE_ID) ?? LOCAL_WORKSPACE;
  const local = stored.name === LEGACY_LOCAL_NAME ? { ...stored, name: LOCAL_WORKSPACE.name } : stored;
  const all = [local, ...others];
  const isStored = all.some(({ id }) => id === activeWorkspaceId);
  return { workspaces: all, activeWorkspaceId: isStored ? activeWorkspaceId : LOCAL_WORKSPACE_ID };
}

/** What can't be saved isn't changed either, and the caller hears of it. */
function commit(change: Partial<WorkspaceFile>): void {
  const changed = normalize({ ...get(), ...change });
  writeJson(workspaceFile(), changed, 2);
  content = changed;
}

export const listWorkspaces = (): Workspace[] => get().workspaces;
export const getWorkspace = (id: string): Workspace | undefined => get().workspaces.find(known => known.id === id);
export const getLastUsedWorkspaceId = (): string => get().activeWorkspaceId;

/** The workspace selected in this run; empty while none is. */
export const getActiveWorkspaceId = (): string => selectedId;
export const getActiveWorkspace = (): Workspace => getWorkspace(selectedId) ?? LOCAL_WORKSPACE;

/** False for an unknown id, which changes nothing. An empty one clears the selection. */
export function setActiveWorkspaceId(id: string): boolean {
  if (id && !getWorkspace(id)) return false;
  selectedId = id;
  try {
    if (id) commit({ activeWorkspaceId: id });
  } catch (error) {
    console.error('[workspace] The next start will not know which workspace was used last:', error);
    content = { ...get(), activeWorkspaceId: id };
  }
  return true;
}

function append(workspace: Workspace): Workspace {
  commit({ workspaces: [...get().workspaces, workspace] });
  return workspace;
}

export const addWorkspace = (input: NewWorkspace): Workspace =>
  append({ readOnly: true, ...input, id: randomUUID(), type: 'remote' });

export const addSharedWorkspace = (name: string, sharedDb: SharedDb, proxy?: WorkspaceProxy): Workspace =>
  append({ id: randomUUID(), name, type: 'shared', sharedDb, proxy });

/**
 * The host pins a route's host key at the first login, and the page may not know it yet. So a route to the same server
 * keeps its pin when a change doesn't mention one; "" removes it.
 */
function withPin(next: WorkspaceProxy, old?: WorkspaceProxy): WorkspaceProxy {
  const isSameServer = next.kind === old?.kind && next.host === old.host && next.port === old.port;
  const { hostFingerprint = isSameServer ? old.hostFingerprint : undefined, ...route } = next;
  return hostFingerprint ? { ...route, hostFingerprint } : route;
}

/** Members of the patch replace the stored ones whole. Of the local workspace only the name can change. */
export function updateWorkspace(id: string, patch: WorkspacePatch): void {
  const change = (workspace: Workspace): Workspace => {
    if (workspace.id !== id) return workspace;
    if (id === LOCAL_WORKSPACE_ID) return { ...workspace, name: patch.name || workspace.name };
    const proxy = patch.proxy && { proxy: withPin(patch.proxy, workspace.proxy) };
    return { ...workspace, ...patch, ...proxy, id, type: workspace.type };
  };
  commit({ workspaces: get().workspaces.map(change) });
}

/** Answers the removed id; null for the local workspace and for unknown ones. */
export function removeWorkspace(id: string): string | null {
  if (id === LOCAL_WORKSPACE_ID || !getWorkspace(id)) return null;
  commit({ workspaces: get().workspaces.filter(known => known.id !== id) });
  if (selectedId === id) selectedId = '';
  return id;
}
