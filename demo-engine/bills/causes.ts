import type { AnomalyResult, Metric, UsageGroup } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { ChargeType } from './judge.ts';

/** A change as the engine writes it: an amount behind a mark of its direction. */
export const changeText = (change: number, format: (size: number) => string) =>
  `${change < 0 ? '⬇' : '🔺'} ${format(Math.abs(change))}`;

const quantity = (size: number) => size.toLocaleString('en-US', { maximumFractionDigits: 2 });

type Row = Pick<UsageGroup, 'serviceCode' | 'chargeItemName' | 'usageByUnit' | 'bill'>;

const most = 5;

/** What drove each part of a day's cost that was flagged. */
export function sectionOf(
  { anomaly }: { anomaly: AnomalyResult },
  rows: readonly Row[],
  { billType, chargeType, currency }: { billType: Metric; chargeType: ChargeType; currency: string },
) {
  const { isAnomaly, curr, prev } = anomaly[billType][chargeType].range;
  const money = (size: number) => formatCurrency(size, currency);
  const change = curr - prev;
  const changeOf = ({ bill }: Row) => bill[billType].curr[chargeType] - bill[billType].prev[chargeType];
  const together = (list: readonly Row[]) => list.reduce((sum, row) => sum + changeOf(row), 0);
  /** Those that went the way of the whole, the largest first. */
  const driving = <Entry extends { change: number }>(list: Entry[]) =>
    list
      .filter(entry => entry.change / change > 0.01)
      .sort((one, other) => Math.abs(other.change) - Math.abs(one.change))
      .slice(0, most);

  const services = [...Map.groupBy(rows, row => row.serviceCode ?? '')].map(([name, list]) => ({
    name,
    list,
    change: together(list),
  }));
  return {
    isAnomaly,
    payment: money(curr),
    changeAmount: changeText(change, money),
    contributors: driving(services).map(({ name, list, change: serviceChange }) => ({
      name,
      anomalyAmount: changeText(serviceChange, money),
      contributionPct: change === 0 ? 0 : (serviceChange / change) * 100,
      chargeItemList: driving(list.map(row => ({ row, change: changeOf(row) }))).map(item => {
        const [usage] = item.row.usageByUnit ?? [];
        const used = usage ? usage.curr - usage.prev : 0;
        return {
          name: `${item.row.chargeItemName} ➜ ${name}`,
          chargeItem: item.row.chargeItemName,
          anomalyAmount: changeText(item.change, money),
          ...(usage && used !== 0 && { usageAnomaly: changeText(used, quantity), usageUnit: usage.unit }),
        };
      }),
    })),
  };
}

/** What older engines answered with: a page of their own. */
export function htmlReport(day: string, name: string, section: ReturnType<typeof sectionOf>): string {
  const escape = (text: string) => text.replace(/[&<>"]/g, character => `&#${character.charCodeAt(0)};`);
  const rows = section.contributors.map(
    ({ name: service, anomalyAmount }) => `<tr><td>${escape(service)}</td><td>${escape(anomalyAmount)}</td></tr>`,
  );
  return `<h3>${day} · ${escape(name)}</h3><p>${escape(section.payment)} (${escape(section.changeAmount)})</p>
<table>${rows.join('')}</table><p><a href="https://docs.larkfield.example/anomalies">About this report</a></p>`;
}
