/*
 * Checks the builders behind the charts on plain data, without rendering. One set of rows, with
 * refunds, a tiny amount, shared cost and spare capacity, goes through both composition and flow,
 * which treat refunds differently: the first nets them, the second drops them. The trend has
 * points of its own, out of order and with more groups than there are series.
 */
import { describe, expect, test } from 'vitest';
import type { K8sBill, K8sGroupBy, K8sGroupedTrendPoint } from '#page/api/K8sService.ts';
import { k8sRow, k8sTexts as t } from '../k8sFixtures.ts';
import { buildSankey } from './buildSankey.ts';
import { buildTrend } from './buildTrend.ts';
import { buildBars, buildTreemapGroups } from './compositionGroups.ts';

/**
 * The shop nets 8 + 3 - 1 = 10. The others test a group of refunds alone, an amount below a cent,
 * and the two special kinds, shared and spare.
 */
const rows: K8sBill[] = [
  k8sRow({ namespace: 'shop', product: 'ecs', payment: 8 }),
  k8sRow({ namespace: 'shop', product: 'yundisk', payment: 3 }),
  k8sRow({ namespace: 'shop', product: 'yundisk', payment: -1 }),
  k8sRow({ namespace: 'old', product: 'ecs', payment: -2 }),
  k8sRow({ namespace: 'tiny', product: 'ecs', payment: 0.004 }),
  k8sRow({ namespace: '__shared__', product: 'ecs', payment: 4 }),
  k8sRow({ namespace: '', product: 'ecs', isIdle: true, payment: 5 }),
];

describe('composition', () => {
  test('refunds lessen what they belong to', () => {
    expect(buildBars(rows, 'namespace', '', 20, 'payment', t).map(({ name, value }) => `${name} ${value}`)).toEqual([
      'shop 10',
      'Spare 5',
      'Shared 4',
      'tiny 0.004',
      'old -2',
    ]);
    // The tiny group is gone here while the bars keep it; the group of refunds stays, with its
    // negative total.
    expect(buildTreemapGroups(rows, 'namespace', '', 'payment', t)).toEqual([
      {
        name: 'shop',
        total: 10,
        items: [
          { name: 'Server', value: 8 },
          { name: 'Disk', value: 2 },
        ],
      },
      { name: 'Spare', total: 5, items: [{ name: 'Spare', value: 5 }] },
      { name: 'Shared', total: 4, items: [{ name: 'Server', value: 4 }] },
      { name: 'old', total: -2, items: [{ name: 'Server', value: -2 }] },
    ]);
  });
});

describe('flow', () => {
  // Writes links as text with names in place of node indices, so that the expectations read as
  // flows.
  const flows = (bills: readonly K8sBill[], groupBy: K8sGroupBy) => {
    const { nodes, links } = buildSankey(bills, groupBy, '', 'payment', t);
    return links.map(({ source, target, value }) => `${nodes[source]!.name} > ${nodes[target]!.name} ${value}`);
  };

  test('spare capacity ends where it is a group and is a part of each product, and refunds flow nowhere', () => {
    // The shop has 11 and not 10, because the refund of 1 is left out before anything is summed.
    // Spare capacity has no link beyond its own node.
    expect(flows(rows, 'namespace')).toEqual([
      'Total > shop 11',
      'shop > Server 8',
      'shop > Disk 3',
      'Total > Shared 4',
      'Shared > Server 4',
      'Total > Spare 5',
    ]);
    // By product, spare capacity is no group but a part of the servers: 8 + 4 + 5 = 17.
    expect(flows(rows, 'product')).toEqual([
      'Total > Server 17',
      'Server > shop 8',
      'Total > Disk 3',
      'Disk > shop 3',
      'Server > Shared 4',
      'Server > Spare 5',
    ]);
  });

  test('what is beyond twelve groups is one, apart from a group of that name', () => {
    const nameOf = (index: number) => (index === 5 ? 'Others' : `n${index}`);
    // Amounts fall from 20 to 6, so the first twelve groups keep their names, among them the one
    // at index 5 with 15. The last three make 8 + 7 + 6 = 21.
    const many = Array.from({ length: 15 }, (_, index) => k8sRow({ namespace: nameOf(index), payment: 20 - index }));
    const found = flows(many, 'namespace').filter(flow => flow.startsWith('Total'));
    // Twelve named groups and the collected rest. Were the two nodes called Others merged, there
    // would be twelve links and a single sum of 36.
    expect(found).toHaveLength(13);
    expect(found.filter(flow => flow.includes('Others'))).toEqual(['Total > Others 15', 'Total > Others 21']);
  });
});

describe('trend', () => {
  // The invoice is twice the total, so that reading the wrong metric would show in the sums.
  const point = (timestamp: string, groupKey: string, total: number): K8sGroupedTrendPoint => ({
    timestamp,
    groupKey,
    subKey: '',
    total,
    invoice: total * 2,
  });

  test('days in order, the eight largest groups, and all others last', () => {
    // Ten groups for eight places. The first is called like a field of the rows, which must not
    // clash with it.
    const names = ['period', 'b', 'c', 'd', 'e', '__nolabel__', '__idle__', 'h', 'i', 'j'];
    const points = [
      point('2026-11-02', 'i', 0.5),
      ...names.map((name, index) => point('2026-11-01', name, 20 - index)),
      point('2026-11-02', 'period', 7),
    ];
    // The last value of the first day is 12 + 11 = 23, from the groups ranked ninth and tenth. On
    // the second day 0.5 falls to the same place, and groups without a point get 0. That day comes
    // first in the input but second here.
    expect(buildTrend(points, 'label', 'payment', t)).toEqual({
      series: ['period', 'b', 'c', 'd', 'e', 'No label', 'Spare', 'h', 'Others'],
      rows: [
        { period: '2026-11-01', values: [20, 19, 18, 17, 16, 15, 14, 13, 23] },
        { period: '2026-11-02', values: [7, 0, 0, 0, 0, 0, 0, 0, 0.5] },
      ],
    });
  });
});
