/*
 * Edits the schedule of one account as a draft, which reaches the engine when the user saves. The
 * switch and the time picker both feed the same set of changes, and the buttons appear while that
 * set isn't empty. Saving lays the changes over the schedule that the engine holds at that moment.
 */
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { storedSchedule } from '#common/cron.ts';
import { changeAccount } from '#page/api/changeAccount.ts';
import { Button } from '#page/components/Button.tsx';
import { CronPresetPicker } from '#page/components/CronPresetPicker.tsx';
import { cronPresetLabel } from '#page/components/cronPresetLabel.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';

/** The schedule by which the engine syncs an account. After a save the account is read again, as after every write. */
export function AccountCronSection({ account }: { account: Pick<ProvAccount, 'id' | 'cronSpec'> }) {
  const { t } = useTranslation('account');
  // Ties the switch to the text beside it, which becomes its accessible name.
  const labelId = useId();
  const { id, cronSpec } = account;
  // `draft` is the stored schedule with the user's changes, `changes` just the differing fields.
  // Switching on and off again leaves no changes, so the buttons go away.
  const { draft, changes, change, reset } = useDraft(id, storedSchedule(cronSpec));
  const { enabled, spec } = draft;

  // Sending the whole draft would undo what others have saved meanwhile. If the user only turned
  // the switch on and a colleague has set a new time, `changes` holds `enabled` alone and the new
  // time stays.
  const { save, saving } = useSave(
    () => changeAccount(id, stored => ({ cronSpec: { ...storedSchedule(stored.cronSpec), ...changes } })),
    { saved: t(enabled ? 'cron.savedEnabled' : 'cron.savedDisabled'), failed: t('cron.saveFailed') },
  );
  // The picker is keyed by account, so nothing of its inner state passes from one account to the
  // next.
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Switch aria-labelledby={labelId} checked={enabled} onCheckedChange={on => change({ enabled: on })} />
        <span id={labelId} className="font-medium">
          {t('cronSection.enable')}
        </span>
        {enabled && <span className="text-caption text-muted-foreground">{cronPresetLabel(spec)}</span>}
      </div>
      {enabled && (
        <div className="flex flex-col gap-2 rounded-card border border-border px-4 py-3">
          <h3 className="text-caption font-medium text-muted-foreground">{t('cronSection.schedule')}</h3>
          <CronPresetPicker key={id} spec={spec} onChange={next => change({ spec: next })} />
        </div>
      )}
      {Object.keys(changes).length > 0 && (
        <div className="flex justify-end gap-2">
          <Button variant="outline" onClick={reset}>
            {t('common:action.cancel')}
          </Button>
          <Button disabled={saving} onClick={() => void save()}>
            {`${t('common:action.save')}${saving ? '…' : ''}`}
          </Button>
        </div>
      )}
    </div>
  );
}
