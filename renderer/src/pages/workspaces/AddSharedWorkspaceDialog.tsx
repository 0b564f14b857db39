import { Info, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { validateSharedDbConnection } from '#common/sharedDb.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { alertVariants } from '#page/components/Alert.tsx';
import { AddDialogFrame } from './AddDialogFrame.tsx';
import { EditorField } from './EditorField.tsx';
import { isRouteReady, newRoute } from './route.ts';
import { RouteSection } from './RouteSection.tsx';
import { testSharedConnection } from './sharedConnectionTest.ts';
import { SharedDatabaseFields } from './SharedDatabaseFields.tsx';
import { supabaseHint } from './sharedDbUri.ts';
import { useAddDraft } from './useAddDraft.ts';

const EMPTY = {
  conn: { host: '', port: 5432, user: '', database: 'postgres' },
  password: '',
  proxy: { kind: 'none' } as WorkspaceProxy,
  secrets: {} as ProxySecrets,
};

/** Adds a team's database. */
export function AddSharedWorkspaceDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation('common');
  const { refresh } = useWorkspace();
  // It outlives the closing of the dialog.
  const [name, setName] = useState(() => t('workspace.sharedBadge'));
  const form = useAddDraft(EMPTY, onClose);
  const { draft, operation, change } = form;
  const { conn, password, proxy, secrets } = draft;
  const fault = validateSharedDbConnection({ ...conn, password });
  const hint = fault ? null : supabaseHint(conn);
  const isReady = !fault && isRouteReady(proxy, secrets);

  const test = () =>
    form.run('test', async () => {
      const answer = await testSharedConnection(t, conn, proxy, secrets, { password });
      if (!answer.ok) return { text: answer.text, success: false };
      form.pin(answer.fingerprint);
      return { text: t('proxy.testOk'), success: true };
    });

  const create = () =>
    form.run('create', async () => {
      const route = newRoute(proxy);
      try {
        const answer = await window.qan.workspace.addShared({
          name: name.trim() || t('workspace.sharedBadge'),
          conn: { ...conn, password },
          ...(route && { proxy: route, secrets }),
        });
        if (answer.error) return { text: t(`workspace.sharedUriError.${answer.error}`), success: false };
      } catch (error) {
        return { text: errorMessage(error) || t('proxy.saveFailed'), success: false };
      }
      // It is stored: that the list can't be read again doesn't undo it.
      await refresh().catch(() => undefined);
      form.close();
      return null;
    });

  return (
    <AddDialogFrame
      open={open}
      form={form}
      title={t('workspace.addShared')}
      canTest={isReady}
      canCreate={isReady && (hint === null || hint === 'ok')}
      testLabel={t('proxy.test')}
      createLabel={t('action.save')}
      onTest={() => void test()}
      onCreate={() => void create()}
    >
      <EditorField label={t('workspace.name')} value={name} change={setName} />
      <div className="border-t border-rule pt-3">
        <SharedDatabaseFields
          conn={conn}
          password={password}
          onChange={(next, typed) => change({ conn: next, password: typed })}
        />
        {hint && (
          <p className={alertVariants({ variant: hint === 'ok' ? 'default' : 'warning', className: 'mt-3' })}>
            {hint === 'ok' ? <Info aria-hidden /> : <TriangleAlert aria-hidden />}
            <span>{t(`workspace.sharedSupabase.${hint}`)}</span>
          </p>
        )}
      </div>
      <div className="grid gap-2 border-t border-rule pt-3">
        <RouteSection draft={draft} change={change} disabled={operation !== null} />
      </div>
    </AddDialogFrame>
  );
}
