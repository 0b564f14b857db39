/*
 * Feeds invented figures to each chart, covering ordinary months as well as extremes: refunds,
 * tiny and huge amounts, a single day and no data. The figures are computed once when the module
 * loads, and ChartsSection hands them to the charts, cutting or scaling some of them for a special
 * case. The list of accounts underlies the cost flow, the treemap and the rings, so a change to
 * its order or length shows in all three.
 */
import type { ReactNode } from 'react';
import type { UBillAccount } from '#common/billRecords.ts';
import { Card } from '../components/Card.tsx';
import { buildAllocationSankey } from '../components/charts/buildAllocationSankey.ts';
import { DailyBarChart } from '../components/charts/DailyBarChart.tsx';
import { DailyTrendChart } from '../components/charts/DailyTrendChart.tsx';
import { DonutChart } from '../components/charts/DonutChart.tsx';
import { NestedTreemap } from '../components/charts/NestedTreemap.tsx';
import { SankeyView } from '../components/charts/SankeyView.tsx';
import { money, sampleDays, seededRandom } from './sampleBills.ts';
import { LONG_NAME } from './sampleData.ts';

const month = sampleDays(17, 12);
const year = sampleDays(365, 0, 1e9);
const refunds = sampleDays(20, 0, -1);
const cents = sampleDays(20, 0, 1e-6);

/**
 * 18 names: four written out, then 'Account 5' to 'Account 18'. The long name is fourth, and the
 * treemap of one group picks it by that place.
 */
const accounts = [
  'Shop EU',
  'Shop APAC',
  'Data platform',
  LONG_NAME,
  ...Array.from({ length: 14 }, (_, index) => `Account ${index + 5}`),
];
const services = ['Compute', 'Database', 'Storage', 'Network', 'Content delivery', 'Logs'];
const units = ['Storefront', 'Checkout', 'Marketplace', ''];

/**
 * Only the groups carry amounts; the account's own are zero. Amounts shrink with both places: with
 * a scale of 10,000 and a draw of 0.5, the first account's first service gets 9,000, and the third
 * account's second service 9,000 / 3 / 2 = 1,500.
 */
function allocation(scale: number): UBillAccount[] {
  // Seeded, so the amounts repeat on every load. Draws are taken account by account and service by
  // service, so adding a service shifts the amounts that follow.
  const random = seededRandom(7);
  return accounts.map((accountName, place) => ({
    ...money(0),
    accountId: accountName,
    accountName,
    accountType: 'AWS',
    groups: services.map((key, index) => ({
      ...money((scale * (0.4 + random())) / (place + 1) / (index + 1)),
      groupKey: { key, desc: '' },
      unitName: units[(place + index) % units.length]!,
    })),
  }));
}
const flow = buildAllocationSankey(allocation(10_000), 'Others', 'All cost centres');

const types = ['AlibabaCloud', 'AWS', 'Azure', 'GCP', 'TencentCloud'];
const treemap = accounts.slice(0, 14).map((name, place) => {
  const items = services.map((service, index) => {
    const value = 40_000 / (place + 1) / (index + 1);
    // One refund, in the first account's 'Logs'. The previous values go through a rise, a fall, a
    // start from zero, no change and no previous value; the second service of the first account
    // falls from 26,000 to 20,000.
    return {
      name: service,
      value: index === 5 && place === 0 ? -800 : value,
      prev: [value * 0.8, value * 1.3, 0, value, undefined][index % 5],
    };
  });
  // Summed from the items, so the refund lowers it: the first account comes to about 90,533.
  return { name, type: types[place % types.length], total: items.reduce((sum, item) => sum + item.value, 0), items };
});

/**
 * Every part grows by about 9%, as from 11,000 to 12,000. Scaled by 1e7 for the ring with a
 * refund, the first reaches 120,000,000,000, which is twelve digits.
 */
const parts = accounts.map((name, index) => ({ name, value: 12_000 / (index + 1), prev: 11_000 / (index + 1) }));

function Sample({ title, tall = false, children }: { title: string; tall?: boolean; children: ReactNode }) {
  // min-w-0 lets the card become narrower than its chart, which a grid item otherwise refuses. The
  // inner box gives the chart a fixed height.
  return (
    <Card className="min-w-0 gap-2 py-3">
      <h3 className="px-4 text-title font-semibold">{title}</h3>
      <div className={tall ? 'h-96 px-2' : 'h-56 px-2'}>{children}</div>
    </Card>
  );
}

export function ChartsSection() {
  // Columns are at least 30rem wide, but min(100%, 30rem) lets a single column shrink with a
  // narrower page instead of overflowing it.
  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,30rem),1fr))] gap-3">
      <Sample title="Daily trend">
        <DailyTrendChart dailyBills={month} currency="USD" />
      </Sample>
      <Sample title="Daily bars">
        <DailyBarChart dailyBills={month} currency="USD" metric="payment" />
      </Sample>
      <Sample title="366 days, twelve digits">
        <DailyTrendChart dailyBills={year} currency="JPY" metric="invoice" />
      </Sample>
      <Sample title="Refunds">
        <DailyBarChart dailyBills={refunds} currency="EUR" />
      </Sample>
      <Sample title="Fractions of a cent">
        <DailyBarChart dailyBills={cents} currency="EUR" />
      </Sample>
      <Sample title="One day">
        <DailyTrendChart dailyBills={month.slice(4, 5)} currency="USD" metric="payment" />
      </Sample>
      <Sample title="No day">
        <DailyBarChart dailyBills={[]} currency="USD" />
      </Sample>
      <Sample title="Cost flow" tall>
        <SankeyView {...flow} currency="USD" />
      </Sample>
      <Sample title="Treemap" tall>
        <NestedTreemap groups={treemap} currency="USD" onLeafClick={(group, item) => console.info(group, item)} />
      </Sample>
      <Sample title="Treemap of one group">
        <NestedTreemap groups={treemap.slice(3, 4)} currency="USD" />
      </Sample>
      <Sample title="Treemap without groups">
        <NestedTreemap groups={[]} currency="USD" />
      </Sample>
      <Sample title="Ring, 18 parts">
        <DonutChart data={parts} currency="USD" caption="Payment" />
      </Sample>
      <Sample title="Ring with a refund, twelve digits">
        <DonutChart
          data={[
            ...parts.slice(0, 4).map(part => ({ ...part, value: part.value * 1e7 })),
            { name: 'Refund', value: -2e10 },
          ]}
          currency="USD"
          caption="Payment"
        />
      </Sample>
      <Sample title="Ring without parts">
        <DonutChart data={[]} currency="USD" caption="Payment" />
      </Sample>
    </div>
  );
}
