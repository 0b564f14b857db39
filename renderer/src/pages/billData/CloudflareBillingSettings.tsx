import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { changeAccount } from '#page/api/changeAccount.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useSave } from '#page/components/useSave.ts';
import { CloudflareSourceFields, hasValidAccountId, readCloudflareSource } from '#page/pages/accounts/index.ts';

interface CloudflareBillingSettingsProps {
  account: ProvAccount;
  /** Waited for: the account that it reads carries the new source. */
  onSaved: () => Promise<unknown>;
}

/** Where a Cloudflare account's next bills come from. */
export function CloudflareBillingSettings({ account, onSaved }: CloudflareBillingSettingsProps) {
  const { t } = useTranslation('bills');
  const stored = readCloudflareSource(account);
  const { draft: source, changes, change } = useDraft(account.id, stored);
  const [error, setError] = useKeyedState(JSON.stringify([account.id, stored]), '');

  const { save, saving } = useSave(
    async () => {
      // Other settings of the account, its price list among them, are kept by the engine.
      await changeAccount(account.id, now => ({ ext: { ...readCloudflareSource(now), ...changes } }));
      await onSaved();
    },
    {
      failed: failure => {
        setError(errorMessage(failure) || t('management.cdn.saveFailed'));
        return null;
      },
    },
  );
  const submit = () => {
    // The field itself says what is wrong with an id; only a missing one needs a message here.
    if (!hasValidAccountId(source)) return setError(source.cloudflareAccountId ? '' : t('cloudflare.invalidAccountId'));
    setError('');
    void save();
  };
  return (
    <section className="flex flex-col gap-3 rounded-card border border-border bg-card p-4">
      <h2 className="text-title font-semibold">{t('cloudflare.source')}</h2>
      <CloudflareSourceFields value={source} onChange={change} disabled={saving} />
      <p className="text-caption text-muted-foreground">{t('cloudflare.switchHelp')}</p>
      {error && <FailureText>{error}</FailureText>}
      <WorkButton working={saving} size="sm" className="self-start" disabled={saving} onClick={submit}>
        {t('cloudflare.save')}
      </WorkButton>
    </section>
  );
}
