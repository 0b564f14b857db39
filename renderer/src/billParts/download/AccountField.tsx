/*
 * Offers the accounts in a searchable select and gives the chosen one back as a whole object. The
 * select works with strings, so choiceKey turns each account into one, and the choice is looked up
 * again by the same key. A helper picks the account to start with and falls back to the first in
 * the list.
 */
import { useTranslation } from 'react-i18next';
import { Field } from '#page/components/Field.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { providerName } from '#page/config/providers.ts';
import { choiceKey, type DownloadAccount } from './downloadChoices.ts';
import { OwnerBadge } from './OwnerBadge.tsx';

interface AccountFieldProps {
  /**
   * Keys from choiceKey must differ between entries, or the lookup returns the first match.
   */
  accounts: readonly DownloadAccount[];
  value: DownloadAccount;
  onChange: (account: DownloadAccount) => void;
}

/**
 * The search text joins name, id, provider name and owner in lower case; an account without a name
 * is labelled with its id.
 */
export function AccountField({ accounts, value, onChange }: AccountFieldProps) {
  const { t } = useTranslation('bills');
  return (
    <Field label={t('download.selectAccount')}>
      {id => (
        <SearchableSelect
          id={id}
          value={choiceKey(value)}
          placeholder={t('download.selectAccount')}
          searchPlaceholder={t('table.search')}
          onChange={key => onChange(accounts.find(account => choiceKey(account) === key)!)}
          options={accounts.map(account => ({
            value: choiceKey(account),
            searchText: [account.name, account.id, providerName(account.type), account.owner ?? '']
              .join(' ')
              .toLowerCase(),
            label: (
              <span className="flex min-w-0 items-center gap-2">
                <ProviderLogo type={account.type} size="xs" />
                <span className="truncate">{account.name || account.id}</span>
                <span className="truncate font-mono text-[11px] text-muted-foreground">{account.id}</span>
                <OwnerBadge {...account} />
              </span>
            ),
          }))}
        />
      )}
    </Field>
  );
}

/** The given account, else the first. */
export const initialAccount = (accounts: readonly DownloadAccount[], id: string | undefined) =>
  accounts.find(account => account.id === id) ?? accounts[0]!;
