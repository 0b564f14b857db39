import type { AnomalyResult, Metric, UsageGroup } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { ChargeType } from './judge.ts';

/** What was used and paid for: of an account, or of all accounts that a cost centre bears. */
export type CauseRow = Pick<UsageGroup, 'serviceName' | 'chargeItemName' | 'usageByUnit' | 'bill'> &
  Partial<Pick<UsageGroup, 'accountId' | 'accountName' | 'accountType' | 'unitId'>>;

/** Part of a day's change. */
type Part = { name: string; rows: CauseRow[]; change: number };

const most = 5;

/** Explains one charge type of a day: what it cost, and what its change was made of. */
export class Cause {
  readonly #billType: Metric;
  readonly #chargeType: ChargeType;
  readonly #currency: string;
  readonly #range: AnomalyResult[Metric][ChargeType]['range'];

  constructor(
    anomaly: AnomalyResult,
    { billType, chargeType, currency }: { billType: Metric; chargeType: ChargeType; currency: string },
  ) {
    this.#billType = billType;
    this.#chargeType = chargeType;
    this.#currency = currency;
    this.#range = anomaly[billType][chargeType].range;
  }

  get #change(): number {
    return this.#range.curr - this.#range.prev;
  }

  section<Contributor>(contributors: Contributor[]) {
    const { isAnomaly, curr } = this.#range;
    return { isAnomaly, payment: this.#money(curr), changeAmount: this.#text(this.#change), contributors };
  }

  /** The services that went the way of the whole. */
  byService(rows: readonly CauseRow[]) {
    return this.#driving(rows, row => row.serviceName ?? '').map(part => ({
      ...this.#contributor(part),
      chargeItemList: this.#chargeItems(part.rows, false),
    }));
  }

  /** The cost centres, each with its accounts. `nameOf` leaves out what belongs to none. */
  byUnit(rows: readonly CauseRow[], nameOf: (unitId: string) => string | undefined) {
    const known = rows.filter(({ unitId = '' }) => nameOf(unitId) !== undefined);
    return this.#driving(known, ({ unitId = '' }) => nameOf(unitId)!).map(part => ({
      ...this.#contributor(part),
      accountList: this.#driving(part.rows, row => row.accountId ?? '').map(account => {
        const { accountId: id, accountName: name, accountType: type } = account.rows[0]!;
        return {
          account: { id, name, type },
          name,
          anomalyAmount: this.#text(account.change),
          chargeItemList: this.#chargeItems(account.rows, true),
        };
      }),
    }));
  }

  #contributor({ name, change }: Part) {
    return {
      name,
      anomalyAmount: this.#text(change),
      contributionPct: this.#change === 0 ? 0 : (change / this.#change) * 100,
    };
  }

  #chargeItems(rows: readonly CauseRow[], withService: boolean) {
    return this.#driving(rows, row => `${row.chargeItemName} ➜ ${row.serviceName}`).map(
      ({ name, rows: list, change }) => {
        const [{ chargeItemName: chargeItem, serviceName: service, usageByUnit }] = list as [CauseRow];
        const used = list.reduce(
          (sum, row) => sum + (row.usageByUnit?.[0]?.curr ?? 0) - (row.usageByUnit?.[0]?.prev ?? 0),
          0,
        );
        return {
          name,
          chargeItem,
          ...(withService && { service }),
          anomalyAmount: this.#text(change),
          ...(used !== 0 && { usageAnomaly: changeText(used, quantity), usageUnit: usageByUnit![0]!.unit }),
        };
      },
    );
  }

  /** Those that went the way of the whole, the largest first. */
  #driving(rows: readonly CauseRow[], nameOf: (row: CauseRow) => string): Part[] {
    const changeOf = ({ bill }: CauseRow) =>
      bill[this.#billType].curr[this.#chargeType] - bill[this.#billType].prev[this.#chargeType];
    return [...Map.groupBy(rows, nameOf)]
      .map(([name, list]) => ({ name, rows: list, change: list.reduce((sum, row) => sum + changeOf(row), 0) }))
      .filter(part => part.change / this.#change > 0.01)
      .sort((one, other) => Math.abs(other.change) - Math.abs(one.change))
      .slice(0, most);
  }

  #money = (size: number) => formatCurrency(size, this.#currency);
  #text = (change: number) => changeText(change, this.#money);
}

/** A change as the engine writes it: an amount behind a mark of its direction. */
const changeText = (change: number, format: (size: number) => string) =>
  `${change < 0 ? '⬇' : '🔺'} ${format(Math.abs(change))}`;

const quantity = (size: number) => size.toLocaleString('en-US', { maximumFractionDigits: 2 });

type Section = { payment: string; changeAmount: string; contributors: { name: string; anomalyAmount: string }[] };

/** What older engines answered with: a page of their own. */
export function htmlReport(day: string, name: string, section: Section): string {
  const escape = (text: string) => text.replace(/[&<>"]/g, character => `&#${character.charCodeAt(0)};`);
  const rows = section.contributors.map(
    ({ name: service, anomalyAmount }) => `<tr><td>${escape(service)}</td><td>${escape(anomalyAmount)}</td></tr>`,
  );
  return `<h3>${day} · ${escape(name)}</h3><p>${escape(section.payment)} (${escape(section.changeAmount)})</p>
<table>${rows.join('')}</table><p><a href="https://docs.larkfield.example/anomalies">About this report</a></p>`;
}
