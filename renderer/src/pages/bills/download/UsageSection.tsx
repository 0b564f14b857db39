import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { PickerField } from '#page/components/PickerField.tsx';
import { Select } from '#page/components/Select.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';
import type { AccountSectionProps } from './AccountBillSection.tsx';
import { choiceKey, type DownloadAccount } from './downloadChoices.ts';
import { OfOneAccount } from './OfOneAccount.tsx';
import { PeriodAndCurrency } from './PeriodAndCurrency.tsx';
import { SectionCard } from './SectionCard.tsx';

/** A select's values can't be empty. */
const ALL_SERVICES = '__all__';

/** Downloads what one account used of its services. */
export function UsageSection({ defaultMonth, ...choice }: AccountSectionProps) {
  return (
    <OfOneAccount {...choice}>
      {(account, field) => <Usage account={account} accountField={field} defaultMonth={defaultMonth} />}
    </OfOneAccount>
  );
}

interface UsageProps {
  account: DownloadAccount;
  accountField: ReactNode;
  defaultMonth: string;
}

function Usage({ account, accountField, defaultMonth }: UsageProps) {
  const { t } = useTranslation('bills');
  const [month, setMonth] = useState(defaultMonth);
  const [currency, setCurrency] = useKeyedState(choiceKey(account), account.currency);
  const [service, setService] = useKeyedState(`${choiceKey(account)} ${month}`, ALL_SERVICES);
  const { run, ...runner } = useDownloadRunner(t('download.failed'));
  const grant = account.rbacAccessId || undefined;
  const services = useAsyncData(
    () => BillsService.listABillGroupKeys(account.id, month, month, 'service', grant),
    [account.id, month, grant],
  );
  // What belongs to no service can't be asked for: an empty name means all.
  const named = (services.data?.data?.keys ?? []).filter(({ key }) => key);
  return (
    <SectionCard
      {...runner}
      disabled={false}
      onDownload={() => {
        const name = service === ALL_SERVICES ? '' : service;
        void run(() => BillsService.downloadAccountUsageExcel(account.id, month, name, currency, grant));
      }}
    >
      {accountField}
      <PickerField label={t('download.service')} reads={[services]}>
        {id => (
          <Select
            id={id}
            ariaLabel={t('download.service')}
            value={service}
            onChange={setService}
            options={[
              { value: ALL_SERVICES, label: t('download.allServices') },
              ...named.map(({ key }) => ({ value: key, label: key })),
            ]}
          />
        )}
      </PickerField>
      <PeriodAndCurrency
        month={month}
        onMonthChange={setMonth}
        currency={currency}
        onCurrencyChange={setCurrency}
        fallback={account.currency}
      />
    </SectionCard>
  );
}
