import { useTranslation } from 'react-i18next';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { QanMark } from '#page/components/QanMark.tsx';
import { AddDialogFrame } from './AddDialogFrame.tsx';
import { EditorField } from './EditorField.tsx';
import { engineAddress, isEngineAddress, isRouteReady, newRoute } from './route.ts';
import { RouteSection } from './RouteSection.tsx';
import { SwitchRow } from './SwitchRow.tsx';
import { useAddDraft } from './useAddDraft.ts';

const EMPTY = { name: '', address: '', proxy: { kind: 'none' } as WorkspaceProxy, secrets: {} as ProxySecrets };

interface AddWorkspaceDialogProps {
  open: boolean;
  onClose: () => void;
}

/** Adds a remote engine by the address of its web console. */
export function AddWorkspaceDialog({ open, onClose }: AddWorkspaceDialogProps) {
  const { t } = useTranslation('common');
  const { addRemote } = useWorkspace();
  const form = useAddDraft(EMPTY, onClose);
  const { draft, operation, change } = form;
  const { name, proxy, secrets } = draft;
  const address = engineAddress(draft.address);
  const route = newRoute(proxy);
  const isReady = isEngineAddress(address) && isRouteReady(proxy, secrets);

  const test = () =>
    form.run('test', async () => {
      const answer = await window.qan.workspace
        // Exactly what would be added: without a route nothing of an earlier choice counts.
        .testDraftConnection(address, route ?? { kind: 'none' }, secrets)
        .catch((error: unknown) => ({ ok: false as const, error: errorMessage(error) }));
      if (answer.ok) {
        form.pin(answer.fingerprint);
        return { text: t('workspace.testOk'), success: true };
      }
      const hasNoConsole = answer.error === 'corla-login-unavailable';
      const text = hasNoConsole ? t('workspace.corlaLoginUnavailable') : answer.error || t('workspace.testFail');
      return { text, success: false };
    });

  const create = () =>
    form.run('create', async () => {
      const input = { name: name.trim() || address, baseUrl: address, consoleUrl: address, preset: 'custom' };
      try {
        await (route ? addRemote({ ...input, proxy: route }, secrets) : addRemote(input));
        form.close();
        return null;
      } catch (error) {
        return { text: errorMessage(error) || t('proxy.saveFailed'), success: false };
      }
    });

  return (
    <AddDialogFrame
      open={open}
      form={form}
      title={
        <>
          <QanMark />
          {t('workspace.addRemote')}
        </>
      }
      canTest={isReady}
      canCreate={isReady}
      testLabel={t('workspace.test')}
      createLabel={t('workspace.add')}
      onTest={() => void test()}
      onCreate={() => void create()}
    >
      <EditorField
        label={t('workspace.name')}
        value={name}
        change={next => change({ name: next })}
        placeholder={t('workspace.namePlaceholder')}
      />
      <EditorField
        label={t('workspace.consoleAddress')}
        type="url"
        value={draft.address}
        change={next => change({ address: next })}
        placeholder="https://qan.example.com"
        problem={address && !isEngineAddress(address) ? t('workspace.badAddress') : undefined}
        hint={t('workspace.consoleAddressHint')}
      />
      <div className="grid gap-2 border-t border-rule pt-3">
        <RouteSection draft={draft} change={change} disabled={operation !== null} />
        {route && (
          <>
            <p className="mt-1 text-caption text-muted-foreground">{t('proxy.browserReachability')}</p>
            <SwitchRow
              label={t('proxy.insecureTLS')}
              checked={proxy.insecureTLS ?? false}
              onChange={insecureTLS => change({ proxy: { ...proxy, insecureTLS } })}
            />
          </>
        )}
      </div>
    </AddDialogFrame>
  );
}
