import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillGroup, Metric, UBill } from '#common/billRecords.ts';
import { buildAllocationSankey } from '#page/components/charts/buildAllocationSankey.ts';
import { SankeyView } from '#page/components/charts/SankeyView.tsx';
import { ChartPanel } from '../charts/ChartPanel.tsx';
import { GroupChargeItemChart } from '../charts/GroupChargeItemChart.tsx';
import { GroupChartToggle, type GroupChartType } from '../charts/GroupChartToggle.tsx';
import { toUsageChartRows } from '../charts/toUsageChartRows.ts';
import { allocatedBills } from './allocatedBills.ts';

const TABS = [
  { id: 'unit', key: 'allocation.viewByUnit' },
  { id: 'account', key: 'allocation.viewByAccount' },
  { id: 'sankey', key: 'allocation.chartSankey' },
] as const;

interface DBillChartsProps {
  bill: UBill;
  metric: Metric;
  currency: string;
}

/** One service of a cost centre or an account. */
const chartRow = (id: string, name: string, { groupKey, payment, invoice }: BillGroup) => ({
  groupKey: { key: name, desc: id },
  serviceCode: '',
  serviceName: '',
  chargeItemCode: groupKey.key,
  chargeItemName: groupKey.key || groupKey.desc || '—',
  bill: { payment, invoice },
});

/** What cost centres and accounts spend their money on. */
export function DBillCharts({ bill, metric, currency }: DBillChartsProps) {
  const { t } = useTranslation('bills');
  const hasUnits = (bill.children ?? []).length > 0;
  const [chosen, setTab] = useState<(typeof TABS)[number]['id']>('unit');
  const tab = chosen === 'unit' && !hasUnits ? 'account' : chosen;
  const [type, setType] = useState<GroupChartType>('treemap');
  const byResource = t('allocation.byResource');
  const rows = useMemo(() => {
    const rowsOf = (accounts: readonly ABill[], nameOf: (account: ABill) => string) =>
      accounts.flatMap(account => (account.groups ?? []).map(group => chartRow(account.id, nameOf(account), group)));
    const found =
      tab === 'unit'
        ? (bill.children ?? []).flatMap(unit =>
            rowsOf(allocatedBills(unit, byResource), () => unit.shortName || unit.fullName),
          )
        : rowsOf(allocatedBills(bill, byResource), ({ name }) => name);
    return toUsageChartRows(found);
  }, [bill, tab, byResource]);
  const flow = useMemo(() => {
    // The chart follows what was paid; with invoices in that place it shows those.
    const accounts = (bill.billByAccount ?? []).map(account => ({
      ...account,
      groups: (account.groups ?? []).map(group => ({ ...group, payment: { ...group.payment, ...group[metric] } })),
    }));
    return buildAllocationSankey(accounts, t('charts.others'), t('allocation.allUnits'));
  }, [bill, metric, t]);
  return (
    <ChartPanel
      active={tab}
      setActive={setTab}
      tabs={hasUnits ? TABS : TABS.filter(({ id }) => id !== 'unit')}
      controls={tab !== 'sankey' && <GroupChartToggle value={type} onChange={setType} />}
    >
      {tab === 'sankey' ? (
        <SankeyView {...flow} currency={currency} emptyHint={t('allocation.noData')} />
      ) : (
        <GroupChargeItemChart
          rows={rows}
          kind={metric}
          currency={currency}
          chartType={type}
          itemsTitle={t('allocation.chartService')}
        />
      )}
    </ChartPanel>
  );
}
