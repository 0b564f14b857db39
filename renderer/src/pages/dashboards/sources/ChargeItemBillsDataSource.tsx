import { accountFields } from './accountFields.ts';
import { PanelAccountSelect } from './PanelAccountSelect.tsx';
import { PanelFilterButton } from './PanelFilterButton.tsx';
import { ServiceNameSelector } from './ServiceNameSelector.tsx';
import { usePanelSource } from './usePanelSource.ts';

/** All charge items of a service. */
export function ChargeItemBillsDataSource() {
  const { source, change } = usePanelSource();
  return (
    <>
      <div className="grid gap-4 @min-[440px]/view:grid-cols-2">
        <PanelAccountSelect
          accountId={source.accountId}
          rbacAccessId={source.rbacAccessId}
          onSelect={account => change({ ...accountFields(account), serviceName: '' })}
        />
        <ServiceNameSelector />
      </div>
      <PanelFilterButton enabled={source.isFilterSupported && Boolean(source.serviceName)} />
    </>
  );
}
