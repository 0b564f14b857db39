import { Store } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { changeAccount } from '#page/api/changeAccount.ts';
import { cn } from '#page/components/classNames.ts';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { toggled } from '#page/components/toggled.ts';
import { useSave } from '#page/components/useSave.ts';
import { useStoredChoice } from '#page/components/useStoredChoice.ts';
import { CreditChips } from './reseller/CreditChips.tsx';
import { ACCOUNT_CREDITS, DEFAULT_CREDIT_TYPES, USAGE_CREDITS } from './reseller/creditTypes.ts';
import { ResellerPeriods } from './reseller/ResellerPeriods.tsx';

interface ResellerSectionProps {
  account: ProvAccount;
  /** Reads the account again. */
  onSaved: () => Promise<unknown>;
}

interface ResellerSettings {
  fromReseller: boolean;
  resellerCreditTypes: readonly string[];
}

function storedSettings({ ext }: ProvAccount): ResellerSettings {
  const credits = ext?.['resellerCreditTypes'];
  return {
    fromReseller: ext?.fromReseller === true,
    resellerCreditTypes: Array.isArray(credits) ? credits.map(String) : DEFAULT_CREDIT_TYPES,
  };
}

/** How an account is priced that a reseller bills. */
export function ResellerSection({ account, onSaved }: ResellerSectionProps) {
  const { t } = useTranslation('bills');
  const stored = storedSettings(account);
  const { save } = useSave(
    (change: Partial<ResellerSettings>) =>
      changeAccount(account.id, now => ({ ext: { ...now.ext, ...storedSettings(now), ...change } })),
    { failed: t('management.saveFailed') },
  );
  const mode = useStoredChoice(stored.fromReseller, async fromReseller => (await save({ fromReseller })) && onSaved());
  const credits = useStoredChoice(
    stored.resellerCreditTypes,
    async resellerCreditTypes => (await save({ resellerCreditTypes })) && onSaved(),
  );

  const isOn = mode.shown;
  const saving = mode.saving || credits.saving;
  const chips = {
    selected: credits.shown,
    disabled: !isOn || saving,
    onToggle: (type: string) => void credits.choose(toggled(credits.shown, type)),
  };
  return (
    <div className="flex flex-col gap-3">
      <section className="flex items-center gap-3 rounded-card border border-border bg-card px-4 py-3">
        <span className="grid size-9 shrink-0 place-items-center rounded-control bg-secondary text-muted-on-shell">
          <Store aria-hidden className="size-4" />
        </span>
        <div className="min-w-0 flex-1">
          <h2 className="flex items-center gap-1.5 text-title font-semibold">
            {t('reseller.enable')}
            <HelpTip text={t('reseller.enableDesc')} />
          </h2>
          <p className="text-caption text-muted-foreground">{t(isOn ? 'reseller.formula' : 'reseller.offHint')}</p>
        </div>
        <Switch
          aria-label={t('reseller.enable')}
          checked={isOn}
          disabled={saving}
          onCheckedChange={on => void mode.choose(on)}
        />
      </section>
      <div inert={!isOn} className={cn('flex flex-col gap-3 transition-opacity duration-150', !isOn && 'opacity-50')}>
        <ResellerPeriods account={account} />
        <section className="@container rounded-card border border-border bg-card">
          <div className="border-b border-rule px-4 py-2.5">
            <h2 className="text-title font-semibold">{t('reseller.accountSection')}</h2>
            <p className="text-caption text-muted-foreground">{t('reseller.creditsDesc')}</p>
          </div>
          <div className="grid gap-x-8 gap-y-5 p-4 @min-[760px]:grid-cols-2">
            <CreditChips
              title={t('reseller.usageGroup')}
              description={t('reseller.usageGroupDesc')}
              types={USAGE_CREDITS}
              {...chips}
            />
            <CreditChips
              title={t('reseller.accountGroup')}
              description={t('reseller.accountGroupDesc')}
              types={ACCOUNT_CREDITS}
              {...chips}
            />
          </div>
        </section>
      </div>
    </div>
  );
}
