import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { NamePicker } from './NamePicker.tsx';
import { usePanelSource } from './usePanelSource.ts';
import { usePickerRange } from './usePickerRange.ts';

/** One of the charge items of the chosen service. */
export function ChargeItemSelector() {
  const { t } = useTranslation('bills');
  const { source, change } = usePanelSource();
  const { accountId, rbacAccessId, serviceName = '', chargeItemName } = source;
  const { granularity } = useDashboardEditor();
  const { start, end } = usePickerRange();
  const isReady = accountId !== '' && serviceName !== '';
  const read = useAsyncData(
    async () => {
      const request = {
        granularity,
        timePeriod: { start, end },
        includes: { dimensions: [{ key: 'service', values: [serviceName] }] },
      };
      const answer = await BillsService.listUsage(accountId, request, rbacAccessId);
      const services = (answer.data?.usageList ?? []).flatMap(({ byService }) => byService ?? []);
      const items = services
        .filter(service => service.serviceName === serviceName)
        .flatMap(({ chargeItemList }) => chargeItemList ?? []);
      return [...new Set(items.map(({ name }) => name))];
    },
    [accountId, rbacAccessId, serviceName, granularity, start, end],
    { enabled: isReady },
  );
  return (
    <NamePicker
      label={t('dashboard.panelEditor.chargeItem')}
      placeholder={t('dashboard.panelEditor.selectChargeItem')}
      hint={isReady ? undefined : t('dashboard.pleaseSelectAccountAndService')}
      read={read}
      owner={`${accountId} ${serviceName}`}
      value={chargeItemName}
      onChange={name => change({ chargeItemName: name })}
    />
  );
}
