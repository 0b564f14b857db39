import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Granularity } from '#common/billRecords.ts';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { type K8sScope, useK8sBills } from '#page/api/useK8sBills.ts';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { RowDetail } from '#page/components/table/RowDetail.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { buildBillGroups, isOnePeriod, type K8sBillGroup } from '../billGroups.ts';
import { K8sDrillPanel } from '../drill/K8sDrillPanel.tsx';
import { labelKeysOf } from '../labelKeysOf.ts';
import { CostTable } from './CostTable.tsx';
import { k8sGroupColumns, searchGroups } from './k8sGroupColumns.tsx';

interface K8sBillTableProps extends K8sScope {
  /** The bill's month, or the days of a span. */
  month?: string;
  from?: string;
  to?: string;
  granularity?: Granularity;
  groupBy: K8sGroupBy;
  labelKey: string;
}

const COMPACT_BELOW = 760;
const HIDDEN_WHILE_COMPACT = { expand: false, discount: false, invoice: false, coupon: false };
const NO_BILLS: K8sBill[] = [];

/** A cluster's cost by groups, each of which opens into what it is made of. */
export function K8sBillTable({
  month = '',
  from,
  to,
  granularity = 'daily',
  groupBy,
  labelKey,
  ...scope
}: K8sBillTableProps) {
  const { accountId, currency } = scope;
  const { t } = useTranslation('k8s');
  const { ref, compact } = useOverflowMode(COMPACT_BELOW);
  const period = from && to ? { granularity, from, to } : { month };
  const { data, loading, refreshing, cause, refresh } = useK8sBills(scope, period, Boolean(month || from));
  const bills = data ?? NO_BILLS;
  const groups = useMemo(() => buildBillGroups(bills, groupBy, labelKey, t), [bills, groupBy, labelKey, t]);
  const withChange = useMemo(() => isOnePeriod(bills), [bills]);
  const labelKeys = useMemo(() => labelKeysOf(bills), [bills]);

  const columns = useMemo(() => {
    const headers = {
      namespace: t('composition.groupBy.namespace'),
      product: t('composition.groupBy.product'),
      label: t('composition.groupBy.label'),
    };
    return [
      expandColumn<K8sBillGroup>(),
      ...k8sGroupColumns(t, currency, headers[groupBy], { roomy: !compact, withChange }),
    ];
  }, [t, currency, groupBy, compact, withChange]);

  const [visibility, setVisibility] = useState<Record<string, boolean>>({});
  const [shownCompact, setShownCompact] = useState(false);
  if (compact !== shownCompact) {
    setShownCompact(compact);
    setVisibility(compact ? HIDDEN_WHILE_COMPACT : {});
  }

  return (
    <div ref={ref} className="min-w-0 rounded-card border border-border bg-card">
      <CostTable
        rows={groups}
        columns={columns}
        search={searchGroups}
        model={{
          state: { columnVisibility: visibility },
          onColumnVisibilityChange: setVisibility,
          getRowId: ({ label }) => label,
          getRowCanExpand: () => true,
        }}
        loading={loading}
        error={cause}
        searchPlaceholder={t('table.search')}
        onRefresh={refresh}
        refreshing={refreshing}
        refreshSuccessMessage={t('table.refreshDone')}
        refreshErrorMessage={t('table.refreshFailed')}
        // The only way to open a row where the table is too narrow for the button.
        onRowClick={row => row.toggleExpanded()}
        renderDetailPanel={({ row }) => (
          <RowDetail flush={compact}>
            <K8sDrillPanel
              // Groups of two groupings may share a name.
              key={`${groupBy} ${labelKey}`}
              bills={bills}
              baseGroupBy={groupBy}
              baseLabelKey={labelKey}
              baseLabel={row.original.label}
              labelKeys={labelKeys}
              currency={currency}
              accountId={accountId}
            />
          </RowDetail>
        )}
      />
    </div>
  );
}
