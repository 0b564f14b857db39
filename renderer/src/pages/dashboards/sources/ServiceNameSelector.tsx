import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { NamePicker } from './NamePicker.tsx';
import { usePanelSource } from './usePanelSource.ts';
import { usePickerRange } from './usePickerRange.ts';

/** One of the services that the account has a bill for. */
export function ServiceNameSelector() {
  const { t } = useTranslation('bills');
  const { source, change } = usePanelSource();
  const { accountId, rbacAccessId, serviceName } = source;
  const { start, end } = usePickerRange();
  const read = useAsyncData(
    async () => {
      const request = { timePeriod: { start, end }, includes: { dimensions: [] } };
      const answer = await BillsService.listABillDims(accountId, request, rbacAccessId);
      const services = answer.data?.groupDimList?.find(({ groupBy }) => groupBy === 'service');
      return (services?.groups ?? []).map(({ key }) => key);
    },
    [accountId, rbacAccessId, start, end],
    { enabled: accountId !== '' },
  );
  return (
    <NamePicker
      label={t('group.service')}
      placeholder={t('group.service')}
      hint={accountId ? undefined : t('dashboard.pleaseSelectAccountForServices')}
      read={read}
      value={serviceName}
      onChange={name => change({ serviceName: name, chargeItemName: '' })}
    />
  );
}
