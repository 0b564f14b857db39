import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sBill } from '#page/api/K8sService.ts';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { K8sLeafDetailModal } from '../dialogs/K8sLeafDetailModal.tsx';
import { useK8sScopeRBills } from '../scope/useK8sScopeRBills.ts';
import { K8sDrillColumn } from './K8sDrillColumn.tsx';
import { listEntries } from './drillSteps.ts';

interface K8sChargeItemColumnProps {
  menu: ReactNode;
  accountId: string;
  bills: readonly K8sBill[];
  currency: string;
  /** Of the dialog. */
  title: string;
}

/** What the cloud charges for behind cost rows. */
export function K8sChargeItemColumn({ menu, accountId, bills, currency, title }: K8sChargeItemColumnProps) {
  const { t } = useTranslation('k8s');
  const [open, setOpen] = useState(false);
  const { rbills, loading, error, refresh } = useK8sScopeRBills(accountId, bills, currency);
  const entries = useMemo(
    () =>
      listEntries(
        rbills.flatMap(({ chargeItems }) => chargeItems ?? []),
        ({ name, code }) => name || code,
        ({ bill }) => bill.payment?.curr?.total ?? 0,
      ),
    [rbills],
  );
  return (
    <>
      <K8sDrillColumn menu={menu} entries={entries} currency={currency} onViewAll={() => setOpen(true)}>
        {loading ? (
          <span aria-busy>{t('loading')}</span>
        ) : error ? (
          <StatePanel variant="inline" kind="error" title={error} onRetry={refresh} className="p-0 text-caption" />
        ) : (
          t('drill.noChargeItems')
        )}
      </K8sDrillColumn>
      {open && (
        <K8sLeafDetailModal
          onClose={() => setOpen(false)}
          accountId={accountId}
          currency={currency}
          title={title}
          bills={bills}
        />
      )}
    </>
  );
}
