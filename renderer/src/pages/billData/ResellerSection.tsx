import { Store } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { toggled } from '#page/components/toggled.ts';
import { useSave } from '#page/components/useSave.ts';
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
  const [settings, setSettings] = useState(() => storedSettings(account));
  const [isUnsaved, setUnsaved] = useState(false);
  const { save, saving } = useSave(
    (next: ResellerSettings) => AccountService.updateProvAccount(account.id, { ext: { ...account.ext, ...next } }),
    { failed: t('management.saveFailed') },
  );
  const change = async (part: Partial<ResellerSettings>) => {
    const next = { ...settings, ...part };
    setSettings(next);
    const isSaved = await save(next);
    // What was chosen stays and goes along with the next change; until then it must not pass for saved.
    setUnsaved(!isSaved);
    if (isSaved) void onSaved();
  };

  const { fromReseller: isOn, resellerCreditTypes: selected } = settings;
  const chips = {
    selected,
    disabled: !isOn || saving,
    onToggle: (type: string) => void change({ resellerCreditTypes: toggled(selected, type) }),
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
          {isUnsaved && <FailureText className="text-caption">{t('management.saveFailed')}</FailureText>}
        </div>
        <Switch
          aria-label={t('reseller.enable')}
          checked={isOn}
          disabled={saving}
          onCheckedChange={fromReseller => void change({ fromReseller })}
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
