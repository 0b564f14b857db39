import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { ShareAccountDialog } from '#page/pages/sharing/index.ts';
import { SyncStatusButton } from '#page/pages/sync/index.ts';
import type { MetricChoice } from '#page/billParts/controls/BillMetricSwitch.tsx';
import { BillToolbar } from '#page/billParts/controls/BillToolbar.tsx';
import { AccountScope } from '#page/billParts/scope/AccountScope.tsx';
import { ToolboxMoreMenu } from '../ToolboxMoreMenu.tsx';

interface ABillsToolboxProps {
  account: Pick<ProvAccount, 'id' | 'name' | 'type' | 'currency' | 'ext' | 'cronSpec'>;
  /** YYYY-MM: the last one shown, which the sync button fetches anew. */
  month: string;
  currency: string;
  onCurrencyChange: (currency: string) => void;
  /** The view's period control. */
  dateSlot: (compact: boolean) => ReactNode;
  groupBySlot: (part: 'controls' | 'chips') => ReactNode;
  metric: MetricChoice;
  notifyPayload?: NotifyPayload | undefined;
  /** Follow the menu. */
  trailingActions?: ReactNode;
}

/** The toolbar of the views of one account's bill. */
export function ABillsToolbox({
  account,
  month,
  currency,
  onCurrencyChange,
  dateSlot,
  groupBySlot,
  metric,
  notifyPayload,
  trailingActions,
}: ABillsToolboxProps) {
  const { t } = useTranslation('sharing');
  const { rbacAccessId } = useGrant();
  const { activeWorkspace } = useWorkspace();
  const [sharing, setSharing] = useState(false);
  // A local workspace has nobody else in it, and what others share isn't the user's to share.
  const canShare = !rbacAccessId && activeWorkspace !== undefined && activeWorkspace.type !== 'local';
  const { id: accountId, name } = account;
  return (
    <BillToolbar
      scope={compact => <AccountScope account={account} slim={compact} />}
      period={dateSlot}
      metric={metric}
      controls={groupBySlot('controls')}
      chips={groupBySlot('chips')}
      actions={(narrow, compact) => (
        <>
          <ToolboxMoreMenu
            compact={compact}
            currency={currency}
            onCurrencyChange={onCurrencyChange}
            currencyFallback={account.currency}
            notifyPayload={notifyPayload}
            download={{ tab: 'account', month, currency, accountId }}
            rbacAccessId={rbacAccessId}
            reportFixed={rbacAccessId ? undefined : { scope: 'aBill', label: name || accountId, accountId }}
            share={canShare ? { label: t('shareButton'), onShare: () => setSharing(true) } : undefined}
            metric={narrow ? metric : undefined}
            sync={
              !providerHas('unsynced', account.type) && (
                <SyncStatusButton account={account} month={month} readOnly={Boolean(rbacAccessId)} />
              )
            }
          />
          {canShare && sharing && <ShareAccountDialog account={account} onClose={() => setSharing(false)} />}
          {trailingActions}
        </>
      )}
    />
  );
}
