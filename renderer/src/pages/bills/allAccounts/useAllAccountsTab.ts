import { useTranslation } from 'react-i18next';
import type { PBill } from '#common/billRecords.ts';
import { buildPbillContext, buildPbillRangeContext } from '#page/app/context/agent/buildViewContext.ts';
import { useAgentView } from '#page/app/context/agent/useAgentView.ts';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { billPeriodText } from '#page/billParts/address/billPeriodText.ts';
import { billViewLabel } from '#page/billParts/address/billViewLabel.ts';
import type { ExplorerPeriod } from '#page/billParts/address/explorerPeriod.ts';
import type { TableView } from './PBillDetails.tsx';

interface ShownBill {
  /** Of the whole period. */
  bill: PBill | undefined;
  buckets: readonly PBill[];
  period: ExplorerPeriod;
  currency: string;
  briefMode: boolean;
  tableView: TableView;
  /** Of the virtual tag by which the explorer takes the bill apart, if it does. */
  vtagKey: string;
}

/** Names the tab after what it shows, and tells the agent of it. Returns what the agent is told, if there is a bill. */
export function useAllAccountsTab(props: ShownBill) {
  const { bill, buckets, period, currency, briefMode, tableView, vtagKey } = props;
  const { t } = useTranslation('bills');
  const { viewType, isHistory, month, day, pk } = period;
  const scope = t('scope.allAccounts');
  const viewLabel = billViewLabel(t, viewType);
  useTabMeta({
    title: scope,
    subtitle: viewLabel,
    kind: t('tabMeta.pbill'),
    icon: { type: 'all-accounts' },
    fields: [
      { label: t('detail.view'), value: viewLabel },
      { label: t('allocation.period'), value: billPeriodText(period) },
      { label: t('overview.currency'), value: currency },
    ],
  });

  const shown = { scope, view: viewLabel, currency };
  const agentView = () => {
    if (!bill) return undefined;
    if (isHistory && !briefMode) {
      return buildPbillRangeContext({ ...shown, pbills: buckets, period: `${pk.start} ~ ${pk.end}` });
    }
    return buildPbillContext({
      ...shown,
      vIzoze: bill.vIzoze ?? [],
      period: isHistory ? period.periodKey : viewType === 'smbd' ? day : month,
      groupBy: briefMode || tableView === 'account' ? 'account' : 'service',
    });
  };
  const whole = agentView();
  const view = whole && vtagKey && !briefMode ? { ...whole, groupBy: `vtag::${vtagKey}` } : whole;
  useAgentView(view);
  return view;
}
