import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { GrantContext, useGrant } from '#page/api/GrantContext.tsx';
import { Field } from '#page/components/Field.tsx';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';
import { GroupByDropdown } from '#page/billParts/controls/GroupByDropdown.tsx';
import { useGroupByMenu } from '#page/billParts/controls/useGroupByMenu.ts';
import { choiceKey, type DownloadAccount } from './downloadChoices.ts';
import { OfOneAccount, type OfOneAccountProps } from './OfOneAccount.tsx';
import { PeriodAndCurrency } from './PeriodAndCurrency.tsx';
import { SectionCard } from './SectionCard.tsx';

export interface AccountSectionProps extends Omit<OfOneAccountProps, 'children'> {
  defaultMonth: string;
}

/** Downloads the bill of one account, grouped as the user likes. */
export function AccountBillSection({ defaultMonth, ...choice }: AccountSectionProps) {
  const { t } = useTranslation('bills');
  const [month, setMonth] = useState(defaultMonth);
  const runner = useDownloadRunner(t('download.failed'));
  return (
    <OfOneAccount {...choice}>
      {(account, field) => (
        <GrantContext
          value={{ rbacAccessId: account.rbacAccessId || undefined, isShared: account.rbacAccessId !== '' }}
        >
          {/* Currency and grouping are the account's own at first. */}
          <AccountBill
            key={choiceKey(account)}
            account={account}
            accountField={field}
            runner={runner}
            month={month}
            onMonthChange={setMonth}
          />
        </GrantContext>
      )}
    </OfOneAccount>
  );
}

interface AccountBillProps {
  account: DownloadAccount;
  accountField: ReactNode;
  runner: ReturnType<typeof useDownloadRunner>;
  month: string;
  onMonthChange: (month: string) => void;
}

function AccountBill({ account, accountField, runner, month, onMonthChange }: AccountBillProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const [currency, setCurrency] = useState(account.currency);
  const [groupBy, setGroupBy] = useState(account.defaultGroupBy);
  const menu = useGroupByMenu({ account, monthStart: month, month, activeGroup: groupBy, enabled: true });
  // Tags are grouped by a key; the first one holds until another is chosen.
  const firstKey = menu.subs[['tag', 'vtag'].indexOf(groupBy)]?.items[0]?.id;
  if (firstKey) setGroupBy(firstKey);
  return (
    <SectionCard
      busy={runner.busy}
      feedback={runner.feedback}
      disabled={groupBy === 'tag' || groupBy === 'vtag'}
      onDownload={() =>
        void runner.run(() => BillsService.downloadAccountBillExcel(account.id, month, currency, rbacAccessId, groupBy))
      }
    >
      {accountField}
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
