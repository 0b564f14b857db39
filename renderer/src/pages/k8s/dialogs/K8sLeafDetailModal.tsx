import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import type { K8sBill } from '#page/api/K8sService.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { isOnePeriod } from '../billGroups.ts';
import { useK8sScopeRBills } from '../scope/useK8sScopeRBills.ts';
import { DetailDialog, type DetailDialogProps, TableFrame } from './DetailDialog.tsx';
import { K8sChargeItemDetailTable } from './K8sChargeItemDetailTable.tsx';

interface K8sLeafDetailModalProps extends DetailDialogProps {
  accountId: string;
  currency: string;
  bills: readonly K8sBill[];
}

/** From here on the scope bears its resources whole, but for rounding. */
const WHOLE = 0.999;

/** The charge items behind cost rows, in all detail. */
export function K8sLeafDetailModal({ accountId, currency, bills, ...dialog }: K8sLeafDetailModalProps) {
  const { t } = useTranslation('k8s');
  const { rbills, scopePayment, rawPayment, fraction, loading, refreshing, error, cause, refresh } = useK8sScopeRBills(
    accountId,
    bills,
    currency,
  );
  return (
    <DetailDialog {...dialog} className="max-w-[92vw]">
      <p className="mb-3 flex flex-wrap items-baseline gap-x-2 text-muted-foreground">
        {t('cost.payment')}
        <MoneyAmount value={scopePayment} currency={currency} />
        {fraction < WHOLE && (
          <span className="tnum">
            {t('drill.allocatedOf', {
              total: formatCurrency(rawPayment, currency),
              pct: (fraction * 100).toFixed(2),
            })}
          </span>
        )}
      </p>
      {loading ? (
        <LoadingState label={t('loading')} />
      ) : error && !rbills.length ? (
        <QueryErrorState error={cause} onRetry={refresh} />
      ) : (
        <TableFrame>
          <K8sChargeItemDetailTable
            rbills={rbills}
            currency={currency}
            withChange={isOnePeriod(bills)}
            onRefresh={refresh}
            refreshing={refreshing}
          />
        </TableFrame>
      )}
    </DetailDialog>
  );
}
