/*
 * Shows one local engine in a modal: its state, the actions that install, sign in or verify it,
 * and its models. The engine's id picks the body, an editor with custom models for `claude` and a
 * read-only list for the others. Both bodies get the same props and start with `Readiness`, which
 * runs its actions through the shared `actions` object. Only the `claude` body has something to
 * save.
 */
import { Check, PlugZap, RotateCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { EngineInfo } from '#bridge/agent.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Dialog, DialogBody, DialogContent, DialogFooter, DialogHeader } from '#page/components/Dialog.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { SourceTitle } from '../SourceTitle.tsx';
import { ClaudeModelRows } from './ClaudeModelRows.tsx';
import { LocalEngineStatus } from './LocalEngineStatus.tsx';
import { useClaudeCustomModels } from './useClaudeCustomModels.ts';
import type { LocalActions } from './useLocalActions.ts';

/**
 * The whole set is spread into the chosen body and on into `Readiness`, so a new prop reaches them
 * without further wiring.
 */
interface LocalEngineDialogProps {
  engine: EngineInfo;
  /** What new conversations take of this engine. */
  usedModel: string | undefined;
  /**
   * Shared state of the running action: `busy` is one flag, while messages are looked up by engine
   * id.
   */
  actions: LocalActions;
  onRefresh: () => void;
  /**
   * Used instead of a plain login for an engine that is already available and supports it.
   */
  onRelogin: () => void;
  onClose: () => void;
}

/** Makes a command-line tool of this machine ready, and shows what it offers. */
export function LocalEngineDialog(props: LocalEngineDialogProps) {
  const { t } = useTranslation('agent');
  const { id, logo, label } = props.engine;
  return (
    <Dialog open onOpenChange={open => !open && props.onClose()}>
      <DialogContent className="max-w-152" aria-describedby={undefined}>
        <DialogHeader>
          <SourceTitle logo={logo} title={`${t('provider.edit')} · ${label}`} />
        </DialogHeader>
        {id === 'claude' ? <ClaudeEditor {...props} /> : <ToolEditor {...props} />}
      </DialogContent>
    </Dialog>
  );
}

/**
 * Nothing can be edited here, so the footer only closes. The check mark needs both a match with
 * `usedModel` and an available engine: a tool that is not ready shows none, even on the model that
 * is set.
 */
function ToolEditor(props: LocalEngineDialogProps) {
  const { t } = useTranslation('agent');
  const { models, available } = props.engine;
  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        <Readiness {...props} />
        <section className="flex flex-col gap-2">
          <h3 className="text-caption font-medium text-muted-foreground">{t('models.available')}</h3>
          <div className="flex flex-wrap gap-1.5">
            {models.map(({ id, label }) => (
              <Badge key={id} variant="secondary">
                {available && id === props.usedModel && <Check aria-hidden />}
                {label}
              </Badge>
            ))}
          </div>
          <p className="text-caption text-muted-foreground">{t('provider.localRefreshTitle')}</p>
        </section>
      </DialogBody>
      <DialogFooter className="justify-end">
        <Button variant="outline" onClick={props.onClose}>
          {t('provider.cancel')}
        </Button>
      </DialogFooter>
    </>
  );
}

/**
 * Built-in models are shown as badges, leaving out an entry whose id is empty; the user's own go
 * into editable rows. Adding a row and saving both wait until the custom models are loaded, and
 * saving also waits for a running engine action.
 */
function ClaudeEditor(props: LocalEngineDialogProps) {
  const { t } = useTranslation('agent');
  const { engine, usedModel, actions, onClose } = props;
  // Holds the rows, their loading and their saving apart from `actions`, so a failed save is shown
  // under the rows and not in `Readiness`.
  const custom = useClaudeCustomModels(usedModel, onClose);
  return (
    <>
      <DialogBody saving={custom.saving} className="flex flex-col gap-4">
        <Readiness {...props} />
        <section className="flex flex-col gap-2">
          <h3 className="text-caption font-medium text-muted-foreground">{t('provider.editClaudeModelsBuiltin')}</h3>
          <div className="flex flex-wrap gap-1.5">
            {engine.models.map(
              ({ id, label }) =>
                id && (
                  <Badge key={id} variant="secondary">
                    {label}
                  </Badge>
                ),
            )}
          </div>
        </section>
        <ClaudeModelRows rows={custom.rows} onChange={custom.setRows} disabled={!custom.loaded} />
        {custom.failure && <Message ok={false} text={custom.failure} />}
      </DialogBody>
      <DialogFooter className="justify-end">
        <Button variant="outline" onClick={onClose}>
          {t('provider.cancel')}
        </Button>
        <WorkButton
          working={custom.saving}
          disabled={!custom.loaded || custom.saving || actions.busy}
          onClick={() => void custom.save()}
        >
          {t('provider.save')}
        </WorkButton>
      </DialogFooter>
    </>
  );
}

/**
 * Offers the next useful step. An engine known to be missing gets only the install button;
 * otherwise signing in and verifying are offered. The reason for being unavailable appears below
 * the result of the last action.
 */
function Readiness({ engine, actions, onRefresh, onRelogin }: LocalEngineDialogProps) {
  const { t } = useTranslation('agent');
  // `setup` may be absent, and its flags are compared with `false` for that reason: an engine that
  // reports nothing counts as installed and able to sign in, where a truthiness test would offer
  // to install it.
  const { id, label, available, reason, setup } = engine;
  // While any action runs, all buttons of this section are disabled, and the verify button shows
  // the progress even if the action is an install or a login.
  const { busy, run } = actions;
  const message = actions.messageOf(id);
  // Decides the handler, while the button's text depends on `available` alone. An available
  // `codex` calls `onRelogin`; an unavailable one runs `login` under the sign-in label; any other
  // available engine shows the sign-in-again title but still runs `login`.
  const canSignInAgain = available && (id === 'claude' || id === 'codex');
  return (
    <section className="flex flex-col gap-2.5 rounded-card border border-border p-3">
      <div className="flex flex-wrap items-center gap-2">
        <span className="font-medium">{t('provider.localChannel')}</span>
        <LocalEngineStatus engine={engine} />
        <div className="ml-auto flex flex-wrap gap-2">
          <Button size="sm" variant="outline" disabled={busy} onClick={onRefresh}>
            <RotateCw aria-hidden />
            {t('provider.refresh')}
          </Button>
          {setup?.installed === false ? (
            <Button size="sm" variant="outline" disabled={busy} onClick={() => run(id, 'install')}>
              {t('provider.install')}
            </Button>
          ) : (
            <>
              {setup?.canLogin !== false && (
                <Button
                  size="sm"
                  variant="outline"
                  disabled={busy}
                  onClick={canSignInAgain ? onRelogin : () => run(id, 'login')}
                >
                  {available ? t('relogin.title', { name: label }) : t('provider.signIn')}
                </Button>
              )}
              <WorkButton
                size="sm"
                variant="outline"
                Icon={PlugZap}
                working={busy}
                disabled={busy}
                onClick={() => run(id, 'verify')}
              >
                {t('provider.verify')}
              </WorkButton>
            </>
          )}
        </div>
      </div>
      {message && <Message {...message} />}
      {!available && reason && <p className="text-caption wrap-anywhere text-muted-foreground">{reason}</p>}
    </section>
  );
}

/**
 * The role matters to screen readers: `alert` interrupts to announce a failure, `status` waits for
 * a pause.
 */
function Message({ ok, text }: { ok: boolean; text: string }) {
  return (
    <p
      role={ok ? 'status' : 'alert'}
      className={cn('wrap-anywhere select-text', ok ? 'text-success' : 'text-destructive')}
    >
      {text}
    </p>
  );
}
