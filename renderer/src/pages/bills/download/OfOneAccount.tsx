import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Field } from '#page/components/Field.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { providerName } from '#page/config/providers.ts';
import { choiceKey, type DownloadAccount } from './downloadChoices.ts';
import { OwnerBadge } from './OwnerBadge.tsx';

interface AccountFieldProps {
  accounts: readonly DownloadAccount[];
  /** The key of a choice. */
  value: string;
  onChange: (key: string) => void;
}

function AccountField({ accounts, value, onChange }: AccountFieldProps) {
  const { t } = useTranslation('bills');
  return (
    <Field label={t('download.selectAccount')}>
      {id => (
        <SearchableSelect
          id={id}
          value={value}
          placeholder={t('download.selectAccount')}
          searchPlaceholder={t('table.search')}
          onChange={onChange}
          options={accounts.map(account => ({
            value: choiceKey(account),
            searchText: [account.name, account.id, providerName(account.type), account.owner ?? '']
              .join(' ')
              .toLowerCase(),
            label: (
              <span className="flex min-w-0 items-center gap-2">
                <ProviderLogo type={account.type} size="xs" />
                {/* What is shared may be one of several parts, which only the end of its name tells. */}
                <span className={cn('flex min-w-0 items-center gap-x-2', account.rbacAccessId && 'flex-wrap')}>
                  <span className={account.rbacAccessId ? 'min-w-0 wrap-anywhere' : 'truncate'}>
                    {account.name || account.id}
                  </span>
                  <span className="truncate font-mono text-[11px] text-muted-foreground">{account.id}</span>
                  <OwnerBadge {...account} />
                </span>
              </span>
            ),
          }))}
        />
      )}
    </Field>
  );
}

export interface OfOneAccountProps {
  /** At least one. */
  accounts: readonly DownloadAccount[];
  /** The key of the one chosen at first; by default the first one. */
  defaultAccount: string | undefined;
  children: (account: DownloadAccount, field: ReactNode) => ReactNode;
}

/** A download of one account. */
export function OfOneAccount({ accounts, defaultAccount, children }: OfOneAccountProps) {
  const [chosen, choose] = useState(defaultAccount);
  const account = accounts.find(each => choiceKey(each) === chosen) ?? accounts[0]!;
  return children(account, <AccountField accounts={accounts} value={choiceKey(account)} onChange={choose} />);
}
