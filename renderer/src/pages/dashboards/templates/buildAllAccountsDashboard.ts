import { i18n } from '#page/config/i18n.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { noAccount } from '../panelDataSource.ts';
import { packed, templatePanels } from './templatePanels.ts';

const SPEC = [
  { title: 'dashboard:preset.orgTotal', groupBy: 'total', chartType: 'line', w: 24, h: 6 },
  { title: 'dashboard:preset.accountShare', groupBy: 'account', chartType: 'pie', w: 12, h: 8 },
  { title: 'dashboard:preset.providerShare', groupBy: 'provider', chartType: 'pie', w: 12, h: 8 },
  { title: 'dashboard:preset.accountTrend', groupBy: 'account', chartType: 'bar', w: 24, h: 6 },
  { title: 'dashboard:preset.serviceShare', groupBy: 'service', chartType: 'pie', w: 12, h: 8 },
];

/** What all cloud accounts cost together. */
export const buildAllAccountsDashboard = (): DashboardPanel[] =>
  templatePanels(
    packed(SPEC).map(({ title, groupBy, chartType, ...gridPos }) => ({
      title: i18n.t(title),
      chartType,
      gridPos,
      dataSource: { type: 'pBills', ...noAccount, groupBy },
    })),
  );
