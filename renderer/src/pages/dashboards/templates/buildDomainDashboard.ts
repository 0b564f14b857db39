import { i18n } from '#page/config/i18n.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { noAccount } from '../panelDataSource.ts';
import { packed, templatePanels } from './templatePanels.ts';

const SPEC = [
  { title: 'dashboard:preset.domainTotal', groupBy: 'total', chartType: 'line', w: 24, h: 6 },
  { title: 'dashboard:preset.unitShare', groupBy: 'unit', chartType: 'pie', w: 12, h: 8 },
  { title: 'dashboard:preset.unitTrend', groupBy: 'unit', chartType: 'bar', w: 12, h: 8 },
  { title: 'dashboard:preset.accountShare', groupBy: 'account', chartType: 'pie', w: 12, h: 8 },
  { title: 'dashboard:preset.serviceShare', groupBy: 'service', chartType: 'pie', w: 12, h: 8 },
];

/** How the costs of an organisation are allocated. */
export const buildDomainDashboard = (domainId: string, rulesetId: string, rbacAccessId = ''): DashboardPanel[] =>
  templatePanels(
    packed(SPEC).map(({ title, groupBy, chartType, ...gridPos }) => ({
      title: i18n.t(title),
      chartType,
      gridPos,
      dataSource: { type: 'dBills', ...noAccount, rbacAccessId, domainId, rulesetId, groupBy },
    })),
  );
