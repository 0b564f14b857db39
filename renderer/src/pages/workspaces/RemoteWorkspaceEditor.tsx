import { Globe } from 'lucide-react';
import type { SubmitEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProxySecrets, Workspace, WorkspaceProxy } from '#bridge/workspace.ts';
import { isProxyActive, isWorkspaceReadOnly } from '#common/workspaceRules.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { ConnectionSettingsLayout, SectionTitle } from './ConnectionSettings.tsx';
import { EditorField } from './EditorField.tsx';
import { EditorFooter } from './EditorFooter.tsx';
import { engineAddress, isEngineAddress, isRouteReady } from './route.ts';
import { RouteSection } from './RouteSection.tsx';
import { SwitchRow } from './SwitchRow.tsx';
import { useConnectionEditor } from './useConnectionEditor.ts';

const PRODUCT = 'QAN';

interface RemoteDraft {
  address: string;
  readOnly: boolean;
  proxy: WorkspaceProxy;
  secrets: ProxySecrets;
}

function draftOf(workspace: Workspace): RemoteDraft {
  const { baseUrl = '', proxy } = workspace;
  return {
    address: baseUrl,
    readOnly: isWorkspaceReadOnly(workspace),
    proxy: { ...proxy, kind: proxy && isProxyActive(proxy) ? proxy.kind : 'none', sshAuth: proxy?.sshAuth ?? 'key' },
    secrets: {},
  };
}

interface RemoteWorkspaceEditorProps {
  workspace: Workspace;
  /** True while it works or holds what isn't saved. */
  onBusyChange?: (busy: boolean) => void;
}

/** Changes where and how a remote engine is reached, and whether it may be written to. */
export function RemoteWorkspaceEditor({ workspace, onBusyChange }: RemoteWorkspaceEditorProps) {
  const { t } = useTranslation('common');
  const { update } = useWorkspace();
  const confirm = useConfirm();
  const editor = useConnectionEditor(workspace.id, draftOf(workspace), onBusyChange);
  const { draft, flags, busy, isChanged, change, route } = editor;
  const { address, readOnly, proxy, secrets } = draft;
  const baseUrl = engineAddress(address);
  const isComplete = isEngineAddress(address) && isRouteReady(proxy, secrets, flags);

  const test = () =>
    editor.run('test', async () => {
      const answer = await window.qan.workspace
        .testDraftConnection(baseUrl, route, secrets, workspace.id)
        .catch(() => ({ ok: false as const, error: '' }));
      if (answer.ok) {
        editor.pin(answer.fingerprint);
        return { text: t('proxy.testOk'), success: true };
      }
      const hasNoConsole = answer.error === 'corla-login-unavailable';
      const text = hasNoConsole ? t('workspace.corlaLoginUnavailable') : answer.error || t('proxy.testFail');
      return { text, success: false };
    });

  const save = async (event: SubmitEvent) => {
    event.preventDefault();
    if (busy || !isComplete || !isChanged) return;
    if (!readOnly && isWorkspaceReadOnly(workspace) && !(await confirm({ title: t('readonly.disableConfirm') })))
      return;
    await editor.run('save', async () => {
      try {
        const change = { baseUrl, consoleUrl: baseUrl, readOnly, proxy: editor.routeToSave };
        // One that was added without a name goes by its address.
        await update(
          workspace.id,
          workspace.name === workspace.baseUrl ? { ...change, name: baseUrl } : change,
          secrets,
        );
      } catch {
        return { text: t('proxy.saveFailed'), success: false };
      }
      await editor.keep({ address: baseUrl, readOnly, proxy: route, secrets: {} });
      return null;
    });
  };

  return (
    <form onSubmit={event => void save(event)}>
      <ConnectionSettingsLayout
        disabled={busy !== null}
        route={
          <>
            <RouteSection draft={draft} change={change} flags={flags} lapsed={editor.lapsed} disabled={busy !== null} />
            <SwitchRow
              label={t('proxy.insecureTLS')}
              checked={proxy.insecureTLS ?? false}
              onChange={insecureTLS => change({ proxy: { ...proxy, insecureTLS } })}
            />
          </>
        }
        target={
          <>
            <SectionTitle Icon={Globe}>{PRODUCT}</SectionTitle>
            <EditorField
              label={t('workspace.baseUrl')}
              value={address}
              change={next => change({ address: next })}
              placeholder="https://qan.example.com"
              problem={address && !isEngineAddress(address) ? t('workspace.badAddress') : undefined}
            />
            <SwitchRow
              label={t('readonly.toggleLabel')}
              description={t(readOnly ? 'readonly.enabled' : 'readonly.disabled')}
              checked={readOnly}
              onChange={next => change({ readOnly: next })}
            />
          </>
        }
      />
      <EditorFooter
        editor={editor}
        hint={t(isChanged ? 'workspace.connectionDraft' : 'workspace.connectionTestDraftHint')}
        isComplete={isComplete}
        onTest={() => void test()}
      />
    </form>
  );
}
