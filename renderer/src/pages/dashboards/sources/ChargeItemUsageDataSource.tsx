import { accountFields } from './accountFields.ts';
import { ChargeItemSelector } from './ChargeItemSelector.tsx';
import { PanelAccountSelect } from './PanelAccountSelect.tsx';
import { PanelFilterButton } from './PanelFilterButton.tsx';
import { ServiceNameSelector } from './ServiceNameSelector.tsx';
import { usePanelSource } from './usePanelSource.ts';

/** One charge item of a service. */
export function ChargeItemUsageDataSource() {
  const { source, change } = usePanelSource();
  return (
    <>
      <div className="grid gap-4 @min-[440px]/view:grid-cols-2">
        {/* The service stays: another account may have it too. */}
        <PanelAccountSelect
          accountId={source.accountId}
          rbacAccessId={source.rbacAccessId}
          onSelect={account => change(accountFields(account))}
        />
        <ServiceNameSelector />
        <ChargeItemSelector />
      </div>
      <PanelFilterButton enabled={source.isFilterSupported && Boolean(source.chargeItemName)} />
    </>
  );
}
