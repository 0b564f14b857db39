import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { useRulesets } from '#page/api/useRulesets.ts';
import { PickerField } from '#page/components/PickerField.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';
import { choiceKey, type DownloadDomain } from './downloadChoices.ts';
import { OwnerBadge } from './OwnerBadge.tsx';
import { PeriodAndCurrency } from './PeriodAndCurrency.tsx';
import { SectionCard } from './SectionCard.tsx';

interface DomainBillSectionProps {
  domains: readonly DownloadDomain[];
  /** The key of the one chosen at first; by default the first one. */
  defaultDomain: string | undefined;
  defaultMonth: string;
  defaultCurrency: string;
}

/** Downloads the bill of an organisation as its first ruleset divides it. */
export function DomainBillSection({ domains, ...defaults }: DomainBillSectionProps) {
  const { t } = useTranslation('bills');
  const [chosen, setChosen] = useState(defaults.defaultDomain);
  const [month, setMonth] = useState(defaults.defaultMonth);
  const [currency, setCurrency] = useState(defaults.defaultCurrency);
  const { run, ...runner } = useDownloadRunner(t('download.failed'));
  const domain = domains.find(each => choiceKey(each) === chosen) ?? domains[0];
  const domainId = domain?.id ?? '';
  const grant = domain?.rbacAccessId || undefined;
  const rulesets = useRulesets(domainId, grant);
  const rulesetId = rulesets.data?.data?.list?.[0]?.id ?? '';
  return (
    <SectionCard
      {...runner}
      disabled={!domainId || !rulesetId}
      onDownload={() =>
        void run(() => BillsService.downloadDomainBillExcel(domainId, month, rulesetId, currency, grant))
      }
    >
      {domains.length > 0 ? (
        <>
          <PickerField label={t('download.domain')} reads={[rulesets]} className="sm:col-span-2">
            {id => (
              <SearchableSelect
                id={id}
                value={domain && choiceKey(domain)}
                onChange={setChosen}
                searchPlaceholder={t('table.search')}
                options={domains.map(each => ({
                  value: choiceKey(each),
                  searchText: [each.name, each.id, each.owner ?? ''].join(' ').toLowerCase(),
                  label: (
                    <span className="flex min-w-0 items-center gap-2">
                      <span className="truncate">{each.name || each.id}</span>
                      <OwnerBadge {...each} />
                    </span>
                  ),
                }))}
              />
            )}
          </PickerField>
          <PeriodAndCurrency
            month={month}
            onMonthChange={setMonth}
            currency={currency}
            onCurrencyChange={setCurrency}
            fallback={defaults.defaultCurrency}
          />
        </>
      ) : (
        <p className="text-muted-foreground">{t('download.noDomains')}</p>
      )}
    </SectionCard>
  );
}
