import type { ReactNode } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillFilters, Metric } from '#common/billRecords.ts';
import type { PeriodKey } from '#common/period.ts';
import { AccountScope } from '#page/billParts/scope/AccountScope.tsx';
import { AnomalyToolbar } from '../column/AnomalyToolbar.tsx';
import { AnomalySubscriptionFormDialog } from '../subscriptions/AnomalySubscriptionFormDialog.tsx';
import { AnomalySubscriptionPanel } from '../subscriptions/AnomalySubscriptionPanel.tsx';

interface AnomalyToolboxProps extends BillFilters {
  account: ProvAccount;
  period: PeriodKey;
  currency: string;
  groupBy: string;
  /** On which a new subscription is judged at first. */
  billType: Metric;
  onPeriodChange: (period: PeriodKey) => void;
  onCurrencyChange: (currency: string) => void;
  groupBySlot: (part: 'compact' | 'controls' | 'chips') => ReactNode;
}

/** The toolbar above an account's anomalies. */
export function AnomalyToolbox({
  account,
  groupBy,
  billType,
  filterDimensions,
  filterTags,
  ...view
}: AnomalyToolboxProps) {
  return (
    <AnomalyToolbar
      {...view}
      currencyFallback={account.currency ?? ''}
      scope={compact => <AccountScope account={account} slim={compact} />}
      subscriptionForm={onClose => (
        <AnomalySubscriptionFormDialog
          account={account}
          initial={{ groupBy, billType, currency: view.currency, filterDimensions, filterTags }}
          onClose={onClose}
        />
      )}
      subscriptionPanel={(open, onCreate) => (
        <AnomalySubscriptionPanel account={account} open={open} onCreate={onCreate} />
      )}
    />
  );
}
