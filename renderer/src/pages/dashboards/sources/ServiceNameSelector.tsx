import { useTranslation } from 'react-i18next';
import { useBillDims } from '#page/api/useBillDims.ts';
import { NamePicker } from './NamePicker.tsx';
import { usePanelSource } from './usePanelSource.ts';
import { usePickerRange } from './usePickerRange.ts';

/** One of the services that the account has a bill for. */
export function ServiceNameSelector() {
  const { t } = useTranslation('bills');
  const { source, change } = usePanelSource();
  const { accountId, rbacAccessId, serviceName } = source;
  const { start, end } = usePickerRange();
  const read = useBillDims(accountId, { timePeriod: { start, end }, rbacAccessId });
  const services = read.data?.find(({ groupBy }) => groupBy === 'service')?.groups ?? [];
  return (
    <NamePicker
      label={t('group.service')}
      placeholder={t('group.service')}
      hint={accountId ? undefined : t('dashboard.pleaseSelectAccountForServices')}
      read={{ ...read, data: read.data && services.map(({ key }) => key) }}
      owner={accountId}
      value={serviceName}
      onChange={name => change({ serviceName: name, chargeItemName: '' })}
    />
  );
}
