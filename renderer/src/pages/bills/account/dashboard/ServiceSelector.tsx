import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useKeptState } from '#page/components/KeptChoices.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { withChosen } from '#page/components/withChosen.ts';
import { useServices } from './useServices.ts';

interface ServiceSelectorProps {
  accountId: string;
  /** Empty: none yet. */
  serviceName: string;
  /** First and last day. */
  start: string;
  end: string;
  onChange: (serviceName: string) => void;
}

/**
 * Chooses among the services that the account used in a period, at first by itself. What was found once stays chosen in
 * periods that have nothing of it, also where the period was changed in another view: another service's amounts would
 * pass for its own.
 */
export function ServiceSelector({ accountId, serviceName, start, end, onChange }: ServiceSelectorProps) {
  const { t } = useTranslation('bills');
  const { services, loading } = useServices(accountId, start, end);
  const first = services[0]?.key;
  const listed = services.some(({ key }) => key === serviceName);
  const chosen = JSON.stringify([accountId, serviceName]);
  const [found, setFound] = useKeptState('service found', '');
  if (listed && found !== chosen) setFound(chosen);
  const stays = listed || found === chosen;
  useEffect(() => {
    if (first && !stays) onChange(first);
  }, [first, stays, onChange]);
  const options = services.map(({ key, desc }) => ({
    value: key,
    searchText: `${key} ${desc ?? ''}`.toLowerCase(),
    triggerLabel: <span title={key}>{key}</span>,
    label: (
      <>
        <span className="block">{key}</span>
        {desc && <span className="block text-caption text-muted-foreground">{desc}</span>}
      </>
    ),
  }));

  return (
    <SearchableSelect
      value={serviceName}
      onChange={onChange}
      disabled={loading || services.length === 0}
      placeholder={t(loading ? 'loading' : 'chargeItem.selectService')}
      searchPlaceholder={t('chargeItem.service')}
      ariaLabel={t('chargeItem.service')}
      menuMinWidth={320}
      options={withChosen(options, stays ? [serviceName] : [], value => ({
        value,
        searchText: value.toLowerCase(),
        triggerLabel: <span title={value}>{value}</span>,
        label: <span className="block">{value}</span>,
      }))}
    />
  );
}
