import { useTranslation } from 'react-i18next';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { NoneYet } from '#page/components/NoneYet.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { targetOption } from '#page/components/targetOption.tsx';
import { providerName } from '#page/config/providers.ts';
import type { GrantDraft } from './grantDraft.ts';
import { GrantScopeFields } from './GrantScopeFields.tsx';

export interface TargetFieldsProps {
  draft: GrantDraft;
  /** A grant that exists keeps its account or organisation. */
  fixed: boolean;
  onChange: (change: Partial<GrantDraft>) => void;
}

/** A cloud account, and what of it is shared. */
export function GrantedAccount({ draft, fixed, onChange }: TargetFieldsProps) {
  const { t } = useTranslation('sharing');
  const { data, cause, refresh } = useOwnAccounts();
  const accounts = data?.data?.accountList ?? [];
  return (
    <>
      <SearchableSelect
        ariaLabel={t('grant.account')}
        placeholder={t('grant.pickAccount')}
        searchPlaceholder={t('grant.searchAccount')}
        none={<NoneYet of="accounts" />}
        disabled={fixed}
        value={draft.accountId}
        options={accounts.map(({ id, name, type }) =>
          targetOption(id, name, <ProviderLogo type={type} />, providerName(type)),
        )}
        // Another account has other filters.
        onChange={accountId => accountId !== draft.accountId && onChange({ accountId, dimensions: [], tag: undefined })}
      />
      <RefreshStatus error={data ? null : cause} onRetry={refresh} />
      {draft.accountId && <GrantScopeFields accountId={draft.accountId} scope={draft} onChange={onChange} />}
    </>
  );
}
