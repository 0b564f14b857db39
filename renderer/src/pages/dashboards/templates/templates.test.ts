import { beforeEach, expect, test } from 'vitest';
import type { ABill } from '#common/billRecords.ts';
import { i18n } from '#page/config/i18n.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { buildAccountDashboard } from './buildAccountDashboard.ts';
import { buildAllAccountsDashboard } from './buildAllAccountsDashboard.ts';
import { buildServiceChargeItemDashboard, rankServicesByCost } from './buildServiceChargeItemDashboard.ts';

const account = { id: 'a1', type: 'AWS', name: 'Shop', isFilterSupported: true, rbacAccessId: '' };
const filters = { filterDimensions: [{ key: 'region', values: ['eu'] }] };
const places = (panels: DashboardPanel[]) =>
  panels.map(({ gridPos: { x, y, w, h }, dataSource }) => `${dataSource.groupBy ?? 'total'} ${x},${y} ${w}x${h}`);

beforeEach(() => i18n.changeLanguage('en'));

test.each([
  {
    offered: ['service_code', 'service', 'pay_mode', 'subscriptionType', 'region', 'cost_unit'],
    panels: [
      'total 0,0 24x8',
      'service 0,8 12x8',
      'pay_mode 12,8 12x8',
      'service 0,16 24x8',
      'region 0,24 12x8',
      'cost_unit 12,24 12x8',
    ],
  },
  { offered: ['service_code'], panels: ['total 0,0 24x8', 'service_code 0,8 12x8', 'service_code 0,16 24x8'] },
  { offered: ['chargeType', 'region'], panels: ['total 0,0 24x8', 'chargeType 0,8 12x8', 'region 12,8 12x8'] },
  { offered: [], panels: ['total 0,0 24x8'] },
])('an account that offers $offered gets the panels for them', ({ offered, panels }) => {
  const built = buildAccountDashboard(account, new Set(offered), filters);
  expect(places(built)).toEqual(panels);
  expect(built[0]).toMatchObject({
    id: 1,
    title: 'Shop · Total cost',
    titleAuto: false,
    dataSource: { accountId: 'a1', ...filters },
  });
});

test('all accounts need no question', () => {
  const panels = ['total 0,0 24x6', 'account 0,6 12x8', 'provider 12,6 12x8', 'account 0,14 24x6', 'service 0,20 12x8'];
  expect(places(buildAllAccountsDashboard())).toEqual(panels);
});

test('services are ranked by what they cost in all bills together', () => {
  const bill = (costs: Record<string, number>) => ({
    groups: Object.entries(costs).map(([key, total]) => ({ groupKey: { key }, payment: { curr: { total } } })),
  });
  const bills = [bill({ DNS: 1, Disk: 5, Credit: -3, Free: 0, CPU: 5 }), bill({ DNS: 9, '': 50 })] as ABill[];
  expect(rankServicesByCost(bills, 10)).toEqual(['DNS', 'Disk', 'CPU']);
  expect(rankServicesByCost(bills, 1)).toEqual(['DNS']);
});

test('each service has a block of three panels', () => {
  const panels = buildServiceChargeItemDashboard(account, ['CPU', 'Disk'], filters);
  expect(panels.map(({ id, title, gridPos }) => `${id} ${title} ${gridPos.x},${gridPos.y}`)).toEqual([
    '1 CPU · Cost by charge item 0,0',
    '2 CPU · Cost share 0,6',
    '3 CPU · Usage 12,6',
    '4 Disk · Cost by charge item 0,14',
    '5 Disk · Cost share 0,20',
    '6 Disk · Usage 12,20',
  ]);
  expect(panels[5]?.dataSource).toMatchObject({ type: 'chargeItemUsageGroup', serviceName: 'Disk', ...filters });
});
