import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { DEFAULT_CRON_SPEC, parseCronSpec } from '#common/cron.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { Button } from '#page/components/Button.tsx';
import { CronPresetPicker } from '#page/components/CronPresetPicker.tsx';
import { cronPresetLabel } from '#page/components/cronPresetLabel.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useSave } from '#page/components/useSave.ts';

/** The schedule by which the engine syncs an account. After a save the account is read again, as after every write. */
export function AccountCronSection({ account }: { account: Pick<ProvAccount, 'id' | 'cronSpec'> }) {
  const { t } = useTranslation('account');
  const labelId = useId();
  const { id, cronSpec } = account;
  const stored = { enabled: cronSpec?.enabled ?? false, spec: cronSpec?.spec || DEFAULT_CRON_SPEC };
  const [edited, setEdited] = useKeyedState(JSON.stringify([id, stored]), stored);
  const { enabled, spec } = edited;
  const dirty = enabled !== stored.enabled || spec !== stored.spec;

  const { save, saving } = useSave(
    () =>
      AccountService.updateProvAccount(id, { cronSpec: { enabled, spec, scheduled: cronSpec?.scheduled ?? false } }),
    { saved: t(enabled ? 'cron.savedEnabled' : 'cron.savedDisabled'), failed: t('cron.saveFailed') },
  );
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Switch
          aria-labelledby={labelId}
          checked={enabled}
          onCheckedChange={on => setEdited({ ...edited, enabled: on })}
        />
        <span id={labelId} className="font-medium">
          {t('cronSection.enable')}
        </span>
        {enabled && <span className="text-caption text-muted-foreground">{cronPresetLabel(parseCronSpec(spec))}</span>}
      </div>
      {enabled && (
        <div className="flex flex-col gap-2 rounded-card border border-border px-4 py-3">
          <h3 className="text-caption font-medium text-muted-foreground">{t('cronSection.schedule')}</h3>
          <CronPresetPicker key={id} spec={spec} onChange={next => setEdited({ ...edited, spec: next })} />
        </div>
      )}
      {dirty && (
        <div className="flex justify-end gap-2">
          <Button variant="outline" onClick={() => setEdited(stored)}>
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
