import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import type { TestResult } from '#bridge/results.ts';
import type { NewWorkspace, ProxySecrets, WebLoginResult, Workspace, WorkspacePatch } from '#bridge/workspace.ts';
import { isWorkspaceReadOnly, LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { holdRequests } from '#page/api/apiRequest.ts';
import { mayLeave } from '#page/components/mayLeave.ts';
import { leaveForWorkspace } from './panesStorage.ts';

export interface WorkspaceContextValue {
  /** In the host's order: the local one first. */
  workspaces: Workspace[];
  /** The workspace entered since the program started; empty when none is. */
  activeId: string;
  lastUsedId: string;
  activeWorkspace: Workspace | undefined;
  activeReadOnly: boolean;
  /** True until the host has answered for the first time. */
  loading: boolean;
  refresh: () => Promise<void>;
  /** Restarts the page in the workspace; an empty id leads back to the launcher. False: the user would rather stay. */
  switchTo: (id: string) => Promise<boolean>;
  addRemote: (input: NewWorkspace, secrets?: ProxySecrets) => Promise<Workspace>;
  /** With the secrets that were typed along. */
  update: (id: string, patch: WorkspacePatch, secrets?: ProxySecrets) => Promise<void>;
  remove: (id: string) => Promise<void>;
  webLogin: (id: string) => Promise<WebLoginResult>;
  remoteLogout: (id: string) => Promise<void>;
  testConnection: (baseUrl: string) => Promise<TestResult>;
  /** Whether the host holds an engine session for the workspace. */
  isLoggedIn: (id: string) => boolean;
}

const WorkspaceContext = createContext<WorkspaceContextValue | null>(null);

const NOTHING_KNOWN = {
  workspaces: [] as Workspace[],
  activeId: '',
  lastUsedId: LOCAL_WORKSPACE_ID as string,
  sessions: [] as string[],
  loading: true,
};

export function WorkspaceProvider({ children }: { children: ReactNode }) {
  const [known, setKnown] = useState(NOTHING_KNOWN);

  const refresh = useCallback(async () => {
    const { list, getActive, sessions, getLastUsed } = window.qan.workspace;
    const answers = await Promise.all([list(), getActive(), sessions(), getLastUsed()]);
    const [workspaces, activeId, signedIn, lastUsedId] = answers;
    setKnown({ workspaces, activeId, sessions: signedIn, lastUsedId, loading: false });
  }, []);

  useEffect(() => {
    // The next push tries again.
    const load = () => void refresh().catch(error => console.warn('[workspace] could not be read', error));
    load();
    return window.qan.workspace.onChanged(load);
  }, [refresh]);

  const operations = useMemo(() => {
    /** The host has stored the change: that the list can't be read again doesn't undo it. */
    const refreshAfterChange = () => refresh().catch(() => undefined);
    return {
      refresh,
      switchTo: async (id: string) => {
        if (!(await mayLeave())) return false;
        // A change of several writes may still be under way.
        const goOn = holdRequests();
        let isSelected = false;
        try {
          isSelected = await window.qan.workspace.setActive(id);
        } finally {
          if (!isSelected) goOn();
        }
        if (!isSelected) {
          await refresh();
          throw new Error('Workspace access denied');
        }
        leaveForWorkspace(id);
        window.location.reload();
        return true;
      },
      addRemote: async (input: NewWorkspace, secrets?: ProxySecrets) => {
        const added = await window.qan.workspace.add(input, secrets);
        await refreshAfterChange();
        return added;
      },
      update: async (id: string, patch: WorkspacePatch, secrets?: ProxySecrets) => {
        await window.qan.workspace.update(id, patch, secrets);
        await refreshAfterChange();
      },
      remove: async (id: string) => {
        await window.qan.workspace.remove(id);
        await refreshAfterChange();
      },
      webLogin: (id: string) => window.qan.workspace.webLogin(id),
      remoteLogout: async (id: string) => {
        const isActive = id === (await window.qan.workspace.getActive());
        if (!isActive || (await mayLeave())) await window.qan.workspace.remoteLogout(id);
      },
      testConnection: (baseUrl: string) => window.qan.workspace.testConnection(baseUrl),
    };
  }, [refresh]);

  const value = useMemo(() => {
    const { sessions, ...shared } = known;
    const activeWorkspace = known.workspaces.find(workspace => workspace.id === known.activeId);
    return {
      ...shared,
      ...operations,
      activeWorkspace,
      activeReadOnly: activeWorkspace !== undefined && isWorkspaceReadOnly(activeWorkspace),
      isLoggedIn: (id: string) => sessions.includes(id),
    };
  }, [known, operations]);

  return <WorkspaceContext value={value}>{children}</WorkspaceContext>;
}

export function useWorkspace(): WorkspaceContextValue {
  const value = useContext(WorkspaceContext);
  if (!value) throw new Error('useWorkspace must be used within WorkspaceProvider');
  return value;
}
