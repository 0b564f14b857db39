/*
 * Lists the accounts behind one contributor, each with its cost change and, where there are any,
 * its charge items. The day, charge type and context pass through untouched to the charge items,
 * which need them to ask for usage. An entry may come without account details; it then shows its
 * own name, with no logo, provider or id.
 */
import { useTranslation } from 'react-i18next';
import type { ContributorAccount } from '#page/api/anomalySubscription.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { providerName } from '#page/config/providers.ts';
import { ChangeAmount } from './ChangeAmount.tsx';
import { ChargeItemDetails, type ReportDay } from './ChargeItemDetails.tsx';
import { Fact } from './Fact.tsx';

/** The accounts behind a cost centre's change. */
export function AccountBreakdown({ accounts, ...report }: ReportDay & { accounts: readonly ContributorAccount[] }) {
  const { t } = useTranslation('bills');
  return (
    <ul className="flex flex-col gap-3">
      {accounts.map((entry, index) => {
        const { account, chargeItemList } = entry;
        // An empty account name also falls back to the entry's name, hence `||`. The result is
        // handed on as `owner`, which stands in as the service for charge items that name none.
        const name = account?.name || entry.name;
        return (
          <li key={index} className="flex flex-col gap-1.5">
            <div className="flex items-center gap-2.5">
              {account?.type && <ProviderLogo type={account.type} size="xs" />}
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium" title={name}>
                  {account?.type ? `${name} · ${providerName(account.type)}` : name}
                </span>
                {account?.id && (
                  <span className="block truncate font-mono text-[11px] text-muted-foreground">{account.id}</span>
                )}
              </span>
              <Fact label={t('anomaly.causeAccountChange')} className="items-end">
                <ChangeAmount value={entry.anomalyAmount} small subtle />
              </Fact>
            </div>
            {chargeItemList?.length ? <ChargeItemDetails {...report} owner={name} items={chargeItemList} /> : null}
          </li>
        );
      })}
    </ul>
  );
}
