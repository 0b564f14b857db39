import { ExternalLink } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BillApi, ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { useProviderTypes } from '#page/api/useProviderTypes.ts';
import { Badge } from '#page/components/Badge.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { DetailRow } from './DetailRow.tsx';

/** Which of the provider's interfaces the engine reads the account's bills from. */
export function BillApiSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const types = useProviderTypes();
  if (types.loading) return <LoadingState label={t('loading')} />;
  if (!types.data) return <QueryErrorState error={types.cause} onRetry={types.refresh} />;

  const options = types.data.find(({ name }) => name === account.type)?.billApi ?? [];
  const [first] = options;
  if (!first) return <StatePanel title={t('management.apiUnsupported')} />;
  return <BillApiChoice account={account} options={options} first={first} />;
}

interface BillApiChoiceProps {
  account: ProvAccount;
  options: readonly BillApi[];
  /** Holds where nothing is chosen. */
  first: BillApi;
}

const ID = 'ID';

function BillApiChoice({ account, options, first }: BillApiChoiceProps) {
  const { t, i18n } = useTranslation('bills');
  const stored = account.billApi ?? '';
  const { draft, change } = useDraft(account.id, { api: stored || first.id });
  const { api: value } = draft;
  const { save, saving } = useSave(() => AccountService.updateProvAccountBillApi(account.id, { billApi: value }), {
    saved: t('management.saveSuccess'),
    failed: t('management.saveFailed'),
  });

  const shown = options.find(({ id }) => id === value) ?? first;
  const isCurrent = shown.id === stored;
  const isChinese = i18n.language.startsWith('zh');
  const link = isChinese ? shown.linkZH : shown.linkEN;
  return (
    <div className="flex flex-col items-start gap-3">
      <SegmentedSwitch
        ariaLabel={t('management.api')}
        value={shown.id}
        options={options.map(({ id, api }) => ({ value: id, label: api }))}
        onChange={api => change({ api })}
      />
      <section className="w-full rounded-card border border-border bg-card">
        <CardHeading title={shown.api}>
          <Badge variant={isCurrent ? 'success' : 'warning'}>
            {t(isCurrent ? 'management.currentApi' : 'management.unsavedApi')}
          </Badge>
        </CardHeading>
        <dl className="flex flex-col gap-2 p-4">
          <DetailRow label={ID}>{shown.id || <NoValue />}</DetailRow>
          <DetailRow label={t('management.description')}>
            {(isChinese ? shown.descZH : shown.descEN) || <NoValue />}
          </DetailRow>
          <DetailRow label={t('management.docLink')}>
            {link ? (
              <a href={link} target="_blank" rel="noreferrer" className="text-brand hover:underline">
                {link}
                <ExternalLink aria-hidden className="ml-1.5 inline size-3.5 align-[-2px]" />
              </a>
            ) : (
              <NoValue />
            )}
          </DetailRow>
        </dl>
      </section>
      <WorkButton working={saving} disabled={saving || value === stored} onClick={() => void save()}>
        {t(saving ? 'management.saving' : 'management.save')}
      </WorkButton>
    </div>
  );
}
