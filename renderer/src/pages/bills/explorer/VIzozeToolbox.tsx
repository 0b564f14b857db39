import type { ReactNode } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { SyncStatusButton } from '#page/pages/sync/index.ts';
import type { MetricChoice } from '../controls/BillMetricSwitch.tsx';
import { BillToolbar } from '../controls/BillToolbar.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';
import { ToolboxMoreMenu } from '../controls/ToolboxMoreMenu.tsx';

interface VIzozeToolboxProps {
  account: Pick<ProvAccount, 'id' | 'name' | 'type' | 'currency' | 'ext' | 'cronSpec'>;
  /** YYYY-MM: the shown month, which the sync button fetches anew. */
  month: string;
  currency: string;
  onCurrencyChange: (currency: string) => void;
  /** The view's period control. */
  dateSlot: (compact: boolean) => ReactNode;
  groupBySlot?: ((part: 'controls' | 'chips') => ReactNode) | undefined;
  metric?: MetricChoice | undefined;
  notifyPayload?: NotifyPayload | undefined;
  /** Follow the menu. */
  trailingActions?: ReactNode;
}

/** The toolbar of the views of one account's bill. */
export function VIzozeToolbox({
  account,
  month,
  currency,
  onCurrencyChange,
  dateSlot,
  groupBySlot,
  metric,
  notifyPayload,
  trailingActions,
}: VIzozeToolboxProps) {
  const { rbacAccessId } = useGrant();
  const { id: accountId, name } = account;
  return (
    <BillToolbar
      scope={compact => (
        <ScopeSwitcherButton
          slim={compact}
          className="w-full"
          logo={<ProviderLogo type={account.type} />}
          name={account.name}
          subtitle={account.id}
          reseller={Boolean(account.ext?.fromReseller)}
        />
      )}
      period={dateSlot}
      metric={metric}
      controls={groupBySlot?.('controls')}
      chips={groupBySlot?.('chips')}
      actions={(narrow, compact) => (
        <>
          <ToolboxMoreMenu
            compact={compact}
            currency={currency}
            onCurrencyChange={onCurrencyChange}
            currencyFallback={account.currency}
            notifyPayload={notifyPayload}
            download={{ month, accountId }}
            rbacAccessId={rbacAccessId}
            reportFixed={rbacAccessId ? undefined : { scope: 'aBill', label: name || accountId, accountId }}
            metric={narrow ? metric : undefined}
            sync={<SyncStatusButton account={account} month={month} readOnly={Boolean(rbacAccessId)} />}
          />
          {trailingActions}
        </>
      )}
    />
  );
}
