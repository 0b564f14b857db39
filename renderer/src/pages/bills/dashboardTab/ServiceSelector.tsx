import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { useAsyncData } from '#page/components/useAsyncData.ts';

interface ServiceSelectorProps {
  accountId: string;
  /** Empty: none yet. */
  serviceName: string;
  /** First and last day. */
  start: string;
  end: string;
  onChange: (serviceName: string) => void;
}

/** Chooses among the services that the account used in a period, at first by itself. */
export function ServiceSelector({ accountId, serviceName, start, end, onChange }: ServiceSelectorProps) {
  const { t } = useTranslation('bills');
  const { data, loading } = useAsyncData(
    () => BillsService.listABillDims(accountId, { timePeriod: { start, end }, includes: { dimensions: [] } }),
    [accountId, start, end],
    { queryKey: qk.bills.dims(accountId, start, end), enabled: accountId !== '' },
  );
  const services = data?.data?.groupDimList?.find(({ groupBy }) => groupBy === 'service')?.groups ?? [];

  const first = services[0]?.key;
  const listed = services.some(({ key }) => key === serviceName);
  useEffect(() => {
    if (first && !listed) onChange(first);
  }, [first, listed, onChange]);

  return (
    <SearchableSelect
      value={serviceName}
      onChange={onChange}
      disabled={loading || services.length === 0}
      placeholder={t(loading ? 'loading' : 'chargeItem.selectService')}
      searchPlaceholder={t('chargeItem.service')}
      ariaLabel={t('chargeItem.service')}
      menuMinWidth={320}
      options={services.map(({ key, desc }) => ({
        value: key,
        searchText: `${key} ${desc ?? ''}`.toLowerCase(),
        triggerLabel: <span title={key}>{key}</span>,
        label: (
          <>
            <span className="block">{key}</span>
            {desc && <span className="block text-caption text-muted-foreground">{desc}</span>}
          </>
        ),
      }))}
    />
  );
}
