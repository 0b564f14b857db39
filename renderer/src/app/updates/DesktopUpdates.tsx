/*
 * Draws the update section of the settings: a button that checks, a switch for automatic updates,
 * and a box with the current message and the actions that fit the phase. The host's state comes in
 * through useDesktopUpdate, and the buttons call the host through `run`, which holds `pending`
 * until the call settles. The box gets both handed down, so a check that is under way also blocks
 * its skip, download and install buttons.
 */
import { Download, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UpdateState } from '#bridge/updates.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Progress } from '#page/components/Progress.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { SettingRow } from '../settings/SettingRow.tsx';
import { downloadedPercent, isUpdateActive, updateMessage } from './updateView.ts';
import { useDesktopUpdate } from './useDesktopUpdate.ts';

/**
 * Ties the label to the switch, so that a click on the text toggles it too.
 */
const SWITCH_ID = 'desktop-auto-updates';

/** Shows what the host says of updates, and asks it to act; only its answer changes what is shown. */
export function DesktopUpdates() {
  const { t } = useTranslation('settings');
  const update = useDesktopUpdate();
  const [pending, setPending] = useState(false);
  // Has to stay below the hooks, which React needs in the same order at each render.
  if (!update) return null;
  // Its functions are passed on detached and called without `this`, so they must not depend on it.
  const { updates } = window.qan;
  const { phase } = update;

  // Takes the function and not its promise, so that `pending` is set before the host is asked. A
  // refusal is swallowed here, and the buttons are released either way.
  const run = (action: () => Promise<unknown>) => {
    setPending(true);
    // How it went shows in the state that the host tells next.
    action()
      .catch(() => undefined)
      .finally(() => setPending(false));
  };
  return (
    <>
      <div className="flex items-center justify-between gap-4">
        <h3 className="text-title font-semibold">{t('updates.title')}</h3>
        <Button
          variant="outline"
          size="sm"
          disabled={pending || ['checking', 'downloading', 'ready'].includes(phase)}
          onClick={() => run(updates.check)}
        >
          <RefreshCw aria-hidden className={cn(phase === 'checking' && 'motion-safe:animate-spin')} />
          {t('updates.check')}
        </Button>
      </div>
      <SettingRow label={<label htmlFor={SWITCH_ID}>{t('updates.auto')}</label>}>
        <Switch
          id={SWITCH_ID}
          checked={update.enabled}
          onCheckedChange={enabled => void updates.setEnabled(enabled).catch(() => undefined)}
        />
      </SettingRow>
      <UpdateBox update={update} pending={pending} run={run} />
    </>
  );
}

interface UpdateBoxProps {
  update: UpdateState;
  /**
   * Doesn't disable the cancel button: a download can be stopped while the call that began it is
   * still open.
   */
  pending: boolean;
  run: (action: () => Promise<unknown>) => void;
}

/**
 * Offers cancel while downloading, otherwise skip beside install or download. After a failed
 * download or installer the phase is `error` and not `ready`, so the button offers the download
 * again.
 */
function UpdateBox({ update, pending, run }: UpdateBoxProps) {
  const { t } = useTranslation('settings');
  const { updates } = window.qan;
  const { phase } = update;
  // False after a failed check: the box then shows the error without any buttons.
  const active = isUpdateActive(update);
  // Worked out in every phase but shown only while downloading; progress that is not given counts
  // as 0, and 0.427 reads 42%.
  const percent = downloadedPercent(update);
  // The live region stays mounted while its text changes, which lets screen readers announce the
  // new message.
  return (
    <div
      aria-live="polite"
      className={cn('mt-4 rounded-card border p-4', active ? 'border-brand/35 bg-brand/6' : 'border-border')}
    >
      <p className={cn(active && 'font-medium', phase === 'error' && 'text-destructive')}>
        {t(updateMessage(update), { version: update.latest })}
      </p>
      {phase === 'downloading' && (
        <div className="mt-3 flex items-center gap-3">
          <Progress aria-label={t('updates.download')} value={percent} />
          <span className="tnum w-9 shrink-0 text-right text-caption text-muted-foreground">{`${percent}%`}</span>
        </div>
      )}
      {phase === 'ready' && <p className="mt-1 text-caption text-muted-foreground">{t('updates.installHint')}</p>}
      {active && (
        <div className="mt-4 flex flex-wrap gap-2">
          {phase === 'downloading' ? (
            <Button variant="outline" size="sm" onClick={() => run(updates.cancel)}>
              {t('updates.cancel')}
            </Button>
          ) : (
            <>
              <Button variant="outline" size="sm" disabled={pending} onClick={() => run(updates.skip)}>
                {t('updates.later')}
              </Button>
              <Button
                size="sm"
                disabled={pending}
                onClick={() => run(phase === 'ready' ? updates.install : updates.download)}
              >
                <Download aria-hidden />
                {t(phase === 'ready' ? 'updates.install' : 'updates.download')}
              </Button>
            </>
          )}
        </div>
      )}
    </div>
  );
}
