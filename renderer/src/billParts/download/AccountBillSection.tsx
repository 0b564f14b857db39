/*
 * Lets the user pick an account, a month, a currency and a grouping, and downloads that account's
 * bill as an Excel file. The outer component keeps the account and the month and provides the
 * account's grant; the inner one reads that grant through useGrant and keeps currency and
 * grouping. Because the inner one is keyed by account, choosing another starts currency and
 * grouping afresh while the month stays.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { GrantContext, useGrant } from '#page/api/GrantContext.tsx';
import { Field } from '#page/components/Field.tsx';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';
import { GroupByDropdown } from '../controls/GroupByDropdown.tsx';
import { useGroupByMenu } from '../controls/useGroupByMenu.ts';
import { AccountField, initialAccount } from './AccountField.tsx';
import { choiceKey, type DownloadAccount } from './downloadChoices.ts';
import { PeriodAndCurrency } from './PeriodAndCurrency.tsx';
import { SectionCard } from './SectionCard.tsx';

export interface AccountSectionProps {
  accounts: readonly DownloadAccount[];
  defaultAccountId: string | undefined;
  defaultMonth: string;
}

/** Downloads the bill of one account, grouped as the user likes. */
export function AccountBillSection({ accounts, defaultAccountId, defaultMonth }: AccountSectionProps) {
  // The function runs on the first render only, so a later change of accounts or defaultAccountId
  // doesn't move the choice. The list must not be empty, as the fallback is its first account.
  const [account, setAccount] = useState(() => initialAccount(accounts, defaultAccountId));
  const [month, setMonth] = useState(defaultMonth);
  const { rbacAccessId } = account;
  return (
    <GrantContext value={{ rbacAccessId: rbacAccessId || undefined, isShared: rbacAccessId !== '' }}>
      {/* Currency and grouping are the account's own at first. */}
      <AccountBill
        key={choiceKey(account)}
        accounts={accounts}
        account={account}
        onAccountChange={setAccount}
        month={month}
        onMonthChange={setMonth}
      />
    </GrantContext>
  );
}

interface AccountBillProps extends Pick<AccountSectionProps, 'accounts'> {
  account: DownloadAccount;
  onAccountChange: (account: DownloadAccount) => void;
  month: string;
  onMonthChange: (month: string) => void;
}

function AccountBill({ accounts, account, onAccountChange, month, onMonthChange }: AccountBillProps) {
  const { t } = useTranslation('bills');
  // Comes from the provider just above, so it belongs to the chosen account and not to the
  // surrounding page.
  const { rbacAccessId } = useGrant();
  const [currency, setCurrency] = useState(account.currency);
  const [groupBy, setGroupBy] = useState(account.defaultGroupBy);
  const { run, ...runner } = useDownloadRunner(month, currency, groupBy);
  // Both ends of the range are the same month, as the download takes a single one.
  const menu = useGroupByMenu({ account, monthStart: month, month, activeGroup: groupBy, enabled: true });
  // Tags are grouped by a key; the first one holds until another is chosen.
  const firstKey = menu.subs[['tag', 'vtag'].indexOf(groupBy)]?.items[0]?.id;
  // Setting state during render makes React render again at once. It can't loop: after 'tag'
  // becomes 'tag::env' the lookup finds no index, so there is no first key. Until there are keys
  // the bare mark stays and the download is disabled.
  if (firstKey) setGroupBy(firstKey);
  return (
    <SectionCard
      {...runner}
      disabled={groupBy === 'tag' || groupBy === 'vtag'}
      onDownload={() =>
        void run(() => BillsService.downloadAccountBillExcel(account.id, month, currency, rbacAccessId, groupBy))
      }
    >
      <AccountField accounts={accounts} value={account} onChange={onAccountChange} />
      <Field label={t('download.dimension')}>
        {() => (
          <GroupByDropdown
            {...menu}
            subs={menu.subs.filter((_, index) => account.groups.includes(index === 0 ? 'tag' : 'vtag'))}
            onSelect={setGroupBy}
            className="w-full max-w-none"
          />
        )}
      </Field>
      <PeriodAndCurrency
        month={month}
        onMonthChange={onMonthChange}
        currency={currency}
        onCurrencyChange={setCurrency}
        fallback={account.currency}
      />
    </SectionCard>
  );
}
