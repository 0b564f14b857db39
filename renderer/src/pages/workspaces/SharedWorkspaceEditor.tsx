/*
 * Edits the name, database, password and route of a shared workspace, and tests or stores them. A
 * draft made from the workspace goes to useConnectionEditor; the fields write into it through
 * change, and whether it is complete is derived from it on each render. Both actions go through
 * the editor's run and answer with a text and a success flag, except that a save that worked
 * answers null.
 */
import type { SubmitEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProxySecrets, SharedDb, Workspace, WorkspaceProxy } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { databaseOwner } from '#common/secretOwner.ts';
import { validateSharedDbConnection } from '#common/sharedDb.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { ConnectionSettingsLayout } from './ConnectionSettings.tsx';
import { EditorField } from './EditorField.tsx';
import { EditorFooter } from './EditorFooter.tsx';
import { isRouteReady } from './route.ts';
import { RouteSection } from './RouteSection.tsx';
import { testSharedConnection } from './sharedConnectionTest.ts';
import { SharedDatabaseFields } from './SharedDatabaseFields.tsx';
import { useConnectionEditor } from './useConnectionEditor.ts';

interface SharedDraft {
  name: string;
  conn: SharedDb;
  /**
   * Only what has been typed. Left empty, it means that no new password is given, not that the
   * database has none.
   */
  password: string;
  proxy: WorkspaceProxy;
  secrets: ProxySecrets;
}

/**
 * Gives the fields something to show when the workspace carries no sharedDb.
 */
const NO_DATABASE: SharedDb = { host: '', port: 0, user: '', database: '' };

/**
 * Password and secrets start empty, since nothing is taken for them from the workspace. A proxy
 * that isn't active becomes kind 'none', and an active one without sshAuth gets 'key', so that a
 * choice is set from the start.
 */
const draftOf = ({ name, sharedDb = NO_DATABASE, proxy }: Workspace): SharedDraft => ({
  name,
  conn: sharedDb,
  password: '',
  proxy: proxy && isProxyActive(proxy) ? { ...proxy, sshAuth: proxy.sshAuth ?? 'key' } : { kind: 'none' },
  secrets: {},
});

interface SharedWorkspaceEditorProps {
  workspace: Workspace;
  /** True while it works or holds what isn't saved. */
  onBusyChange?: (busy: boolean) => void;
}

/** Changes the name of a team's database, and where and how it is reached. */
export function SharedWorkspaceEditor({ workspace, onBusyChange }: SharedWorkspaceEditorProps) {
  const { t } = useTranslation('common');
  const { refresh } = useWorkspace();
  const editor = useConnectionEditor(workspace.id, draftOf(workspace), onBusyChange);
  const { draft, flags, busy, change, route } = editor;
  const { conn, proxy, secrets } = draft;
  const name = draft.name.trim();
  // An empty field becomes undefined, so that test and save pass on "not typed" rather than an
  // empty password.
  const password = draft.password || undefined;
  const { saved } = editor;
  // The stored password counts only while database and route still have the same owner as the
  // saved ones. Once the owner differs, the hint asks for the password anew.
  const keepsPassword = databaseOwner(conn, route) === databaseOwner(saved.conn, saved.proxy);
  // The word 'stored' only fills the password's place for the validator and is sent nowhere. With
  // nothing typed, the validator gets 'stored' if the owner is the same, and an empty password if
  // it isn't.
  const isComplete =
    name !== '' &&
    !validateSharedDbConnection({ ...conn, password: password ?? (keepsPassword ? 'stored' : '') }) &&
    isRouteReady(proxy, secrets, flags);

  const test = () =>
    editor.run('test', async () => {
      const options = { workspaceId: workspace.id, password };
      const answer = await testSharedConnection(t, conn, route, secrets, options);
      if (!answer.ok) return { text: answer.text, success: false };
      // Reached only after a successful test: a failed one has returned above and pins nothing.
      editor.pin(answer.fingerprint);
      return { text: t('workspace.connectionTest.success'), success: true };
    });

  const save = async (event: SubmitEvent) => {
    event.preventDefault();
    // Checked here too, whatever state the buttons are in: a busy, incomplete or unchanged form
    // sends nothing.
    if (busy || !isComplete || !editor.isChanged) return;
    await editor.run('save', async () => {
      const input = { name, conn, password, proxy: editor.routeToSave, secrets };
      // A rejected call becomes null and gets the general text, while an answer with an error gets
      // the text for its code. Either way keep isn't reached.
      const answer = await window.qan.workspace.updateShared(workspace.id, input).catch(() => null);
      if (!answer) return { text: t('workspace.editConnection.saveError'), success: false };
      if (answer.error) return { text: t(`workspace.sharedUriError.${answer.error}`), success: false };
      // What is kept looks like a fresh draft: the trimmed name, no password and no secrets.
      await editor.keep({ name, conn, password: '', proxy: route, secrets: {} });
      // The change is stored: that the list can't be read again doesn't undo it.
      await refresh().catch(() => undefined);
      return null;
    });
  };

  return (
    <form className="grid gap-3" onSubmit={event => void save(event)}>
      <fieldset disabled={busy !== null} className="rounded-card border border-border bg-card px-4 pt-3 pb-4">
        <EditorField label={t('workspace.name')} value={draft.name} change={next => change({ name: next })} />
      </fieldset>
      <div className="rounded-card border border-border bg-card">
        <ConnectionSettingsLayout
          disabled={busy !== null}
          route={
            <RouteSection draft={draft} change={change} flags={flags} lapsed={editor.lapsed} disabled={busy !== null} />
          }
          target={
            <SharedDatabaseFields
              passwordHint={t(keepsPassword ? 'workspace.editConnection.keepPassword' : 'secret.anew')}
              conn={conn}
              password={draft.password}
              onChange={(next, typed) => change({ conn: next, password: typed })}
            />
          }
        />
        <EditorFooter
          editor={editor}
          hint={t('workspace.connectionTestDraftHint')}
          isComplete={isComplete}
          onTest={() => void test()}
        />
      </div>
    </form>
  );
}
