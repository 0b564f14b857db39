/*
 * Walks through the views of a running product and records the amounts they show as facts, named
 * so that the same cost gets the same name wherever it is read. Each visit opens an address,
 * presses buttons through the tour and passes the resulting sights to private methods, which hand
 * facts to the shared findings. The tour has one screen, so the calls must be awaited in turn: a
 * press or an opened row acts on what the step before left there. Comparison periods are worked
 * out here as well, so that a previous-period figure can be set against a direct visit to that
 * period.
 */
import { addDays, daysBetween, lastDay, type Period, parsePeriod, previousOf } from '#common/period.ts';
import type { Metric } from '#common/billRecords.ts';
import type { Findings } from './Findings.ts';
import type { Chart, OpenedRow, Sight, Table } from './Sight.ts';
import type { Tour } from './tour.ts';

export type ScopeKind = 'account' | 'all' | 'organisation';

export interface Scope {
  /**
   * The kind selects the tabs, charts and tables to visit, while the path is kept without a query
   * because addressOf appends it.
   */
  kind: ScopeKind;
  id: string;
  path: string;
}

export const account = (id: string): Scope => ({ kind: 'account', id, path: `/bills/account/${id}` });
export const allAccounts: Scope = { kind: 'all', id: 'all accounts', path: '/bills/accounts' };
export const organisation = (id: string): Scope => ({ kind: 'organisation', id, path: `/bills/domain/${id}` });
/**
 * A cost centre shares the kind of an organisation and so is walked through the same charts and
 * tables. Its id leaves out the domain, so facts about it are named by the unit alone.
 */
export const costCentre = (domain: string, id: string): Scope => ({
  kind: 'organisation',
  id,
  path: `/bills/domain/${domain}/unit/${id}`,
});

/** What is looked at. */
export interface Subject {
  scope: Scope;
  period: string;
  metric: Metric;
  currency: string;
}

/** The charts of an explorer, and how each can be drawn. */
const CHARTS: Record<ScopeKind, string[]> = {
  account: ['Group', 'Cost flow'],
  all: ['Group', 'By provider', 'Cost flow'],
  organisation: ['Cost center', 'Account', 'Money Flow'],
};
const CHART_TYPES = ['Treemap', 'Pie chart'];
/**
 * These captions are pressed as they stand, and their case differs between kinds: "By group" for
 * an account, "By Group" for an organisation.
 */
const TABLES: Record<ScopeKind, string[]> = {
  account: ['By group', 'By period', 'Breakdown'],
  all: ['By account', 'By provider', 'By service', 'By period'],
  organisation: ['By Group', 'By Cost center', 'By provider', 'By Account', 'By period'],
};

/**
 * This is the identity of a cost in the findings. Kind and path are left out, so a table row and a
 * view opened for the same id can share a name.
 */
export function nameOf({ scope, period, metric, currency }: Subject): string {
  return `${scope.id}, ${period}, ${metric}, ${currency}`;
}

function addressOf({ scope, period, metric, currency }: Subject, tab: string): string {
  const params = new URLSearchParams({ tab, period, currency });
  // Payment adds no parameter; an address without billType stands for it.
  if (metric === 'invoice') params.set('billType', metric);
  return `${scope.path}?${params.toString()}`;
}

async function open(tour: Tour, subject: Subject, tab: string): Promise<Sight> {
  const sight = await tour.open(addressOf(subject, tab));
  // For an account the address alone decides the metric. Elsewhere the matching button is pressed,
  // and the first sight is kept if there is no such button.
  if (subject.scope.kind === 'account') return sight;
  // These views keep their metric to themselves.
  return (await tour.press(subject.metric === 'payment' ? 'Payment' : 'Invoice')) ?? sight;
}

/**
 * A row without an amount for the metric counts as zero, so an empty table sums to 0.
 */
const sumOf = ({ rows }: Table, metric: Metric) => rows.reduce((sum, { amounts }) => sum + (amounts[metric] ?? 0), 0);

/** Reads one view after the other, and notes what they say of the same things. */
export class Visitor {
  readonly #tour: Tour;
  readonly #findings: Findings;
  readonly #today: string;

  constructor(tour: Tour, findings: Findings, today: string) {
    this.#tour = tour;
    this.#findings = findings;
    this.#today = today;
  }

  /**
   * The place says where an amount was read and stays out of the name, so different places can
   * speak of the same thing. An undefined amount is passed on too, as a view that shows nothing.
   */
  #add(subject: Subject, part: string, amount: number | undefined, address: string, place: string): void {
    this.#findings.add({ of: `${part} of ${nameOf(subject)}`, amount, address, place });
  }

  /** The figures at the head of an overview or an explorer. */
  #headline(subject: Subject, tab: string, sight: Sight): void {
    const place = `${subject.scope.kind} ${tab}`;
    const address = addressOf(subject, tab);
    // Labels vary by view, so the first figure whose label starts with one of these words is taken
    // as the total.
    const [total] = sight.figures.filter(({ label }) =>
      /^(Payment|Invoice|Period total|Covered total|Total)\b/.test(label),
    );
    const estimate = sight.figures.find(({ label, about }) => about && label === 'Period-end estimate');
    const previous = sight.figures.find(({ label }) => /^(Whole p|P)revious period$/.test(label));
    // Without a total the fact is still added, with no amount and with the view's notes in its
    // place, to tell why nothing was shown.
    this.#add(subject, 'total', total?.amount, address, `${place}: ${total ? total.label : sight.notes.join(' / ')}`);
    if (total)
      this.#add(subject, 'estimate', estimate?.amount, address, `${place}: ${estimate?.label ?? 'no estimate'}`);
    if (previous) {
      // The figure is filed under the period it covers, not the one on the screen. The label
      // decides whether that is the whole previous period or just the part matching the days
      // passed so far.
      const span = previousSpan(subject.period, this.#today, previous.label.startsWith('Whole'));
      this.#add({ ...subject, period: span }, 'total', previous.amount, address, `${place}: ${previous.label}`);
    }
    const period = parsePeriod(subject.period, this.#today);
    // Days marked as approximate are left out, as are days outside the period; dates compare
    // correctly as strings because they are written year first.
    const posted = sight.days.filter(({ about, date }) => !about && date >= period.start && date <= period.end);
    // With no posted days there is no fact, rather than a total of zero.
    if (period.kind === 'month' && posted.length > 0 && subject.scope.kind === 'account') {
      const sum = posted.reduce((total, { amount }) => total + amount, 0);
      this.#add(subject, 'total', sum, address, `${place}: days of the calendar`);
    }
  }

  /** The total alone, so that others can be compared with it. */
  async total(subject: Subject): Promise<void> {
    this.#headline(subject, 'explorer', await open(this.#tour, subject, 'explorer'));
  }

  async overview(subject: Subject): Promise<void> {
    // Organisations, cost centres included, have their overview under another tab name.
    const tab = subject.scope.kind === 'organisation' ? 'brief' : 'overview';
    this.#headline(subject, tab, await open(this.#tour, subject, tab));
  }

  async explorer(subject: Subject, openedRows: readonly number[]): Promise<void> {
    const { scope, metric } = subject;
    const address = addressOf(subject, 'explorer');
    const first = await open(this.#tour, subject, 'explorer');
    this.#headline(subject, 'explorer', first);
    // Without a table there is nothing to break down, so the headline is all that is recorded.
    if (!first.tables.length) return;

    for (const name of CHARTS[scope.kind]) {
      const chosen = await this.#tour.press(name);
      // Counts the chart types that could be pressed. If there were none, the chart has a single
      // form, and the sight from pressing its name is used instead.
      let drawn = 0;
      for (const type of CHART_TYPES) {
        const sight = await this.#tour.press(type);
        if (!sight) continue;
        drawn++;
        this.#chart(subject, sight, type === 'Treemap' ? 'treemap' : 'ring', address, `"${name}", ${type}`);
      }
      if (chosen && !drawn) this.#chart(subject, chosen, undefined, address, `"${name}"`);
    }
    for (const name of TABLES[scope.kind]) {
      // Charts have such names, too.
      const sight = await this.#tour.press(name, -1);
      // If "By group" can't be pressed, the table seen on opening stands in for it. Other missing
      // names are skipped.
      const table = sight ? sight.tables[0] : name === TABLES.account[0] ? first.tables[0] : undefined;
      if (!table) continue;
      const place = `${scope.kind} explorer: table "${name}"`;
      this.#add(subject, 'total', sumOf(table, metric), address, place);
      this.#rows(subject, table, address, place);
      // The rows must be opened while this table is still the first on the screen, since openRow
      // looks there and the details are matched to this table by key.
      for (const at of openedRows) {
        const opened = await this.#tour.openRow(at);
        if (opened) this.#details(subject, table, opened, address, place);
      }
    }
  }

  #chart(subject: Subject, { charts }: Sight, kind: Chart['kind'] | undefined, address: string, name: string): void {
    // With no kind given the first chart is taken. A chart that is not found still yields a fact,
    // without an amount.
    const drawn = charts.find(each => !kind || each.kind === kind);
    this.#add(subject, 'total', drawn?.total, address, `${subject.scope.kind} explorer: chart ${name}`);
  }

  /** A list's rows are scopes of their own. */
  #rows(subject: Subject, { rows, columns }: Table, address: string, place: string): void {
    for (const { key, ids, amounts } of rows) {
      // Tables with a unit column carry the id separately; in the list of all accounts the key
      // itself is the id if it starts with "acc-". Other rows, such as services, are no scopes and
      // are skipped.
      const id = columns.includes('unit')
        ? ids['id']
        : subject.scope.kind === 'all' && key.startsWith('acc-')
          ? key
          : '';
      if (!id) continue;
      // Just the id is replaced, which is enough for the name. The scope's path still leads to the
      // list, so the address is passed separately.
      this.#add(
        { ...subject, scope: { ...subject.scope, id } },
        'total',
        amounts[subject.metric],
        address,
        `${place}: a row`,
      );
    }
  }

  #details(subject: Subject, table: Table, { key, parts }: OpenedRow, address: string, place: string): void {
    // Details whose key isn't in the table can't be compared with a row and are dropped.
    const row = table.rows.find(each => each.key === key);
    if (!row) return;
    // Strips the view's name from the place: 'all explorer: table "By account"' leaves 'table "By
    // account"', to which the row's name is added.
    const part = `${place.replace(/^.*: /, '')}, row "${row.name}"`;
    // Details are compared by payment, whatever the subject's metric is.
    this.#add(subject, part, row.amounts['payment'], address, place);
    for (const { name, sight } of parts) {
      const at = `${place}: details "${name}"`;
      // What is said to be shown alone, such as one account of several.
      const chosen = sight.figures.find(({ label }) => label === 'Payment')?.amount;
      // A chosen share gets a name of its own containing its amount, so that it is compared with
      // its own items and not with the full row.
      const own = chosen === undefined ? part : `${part}, of which ${chosen}`;
      if (chosen !== undefined) this.#add(subject, own, chosen, address, `${at} says`);
      const counted = sight.figures.find(({ label }) => /^\d+ items?$/.test(label));
      const [inner] = sight.tables;
      // A counted total such as "12 items" takes precedence over summing the table. Otherwise a
      // table is summed if it is marked whole, with no amount if it has no rows; one not marked
      // whole adds nothing. Notes without a table are recorded as no amount.
      if (counted) this.#add(subject, own, counted.amount, address, at);
      else if (inner?.whole)
        this.#add(
          subject,
          own,
          inner.rows.length ? sumOf(inner, 'payment') : undefined,
          address,
          `${at} ${sight.notes.join(' / ')}`,
        );
      else if (!inner && sight.notes.length)
        this.#add(subject, own, undefined, address, `${at} ${sight.notes.join(' / ')}`);
    }
  }
}

/** The time with which a period is compared: as much of the one before as has passed of this one. */
export function previousSpan(key: string, today: string, whole = false): string {
  const period = parsePeriod(key, today);
  const previous = previousOf(period);
  // On its last day a period already counts as complete, and the whole previous one is returned.
  if (whole || period.end <= today) return keyOf(previous);
  if (isByMonths(period)) {
    // Months are matched by their offset from the start, then the day by its number. For March on
    // the 30th the offset is 0 and February's last day is 28, so "2026-02-30" sorts after it and
    // the span ends on the 28th.
    const months = Number(today.slice(5, 7)) - Number(period.start.slice(5, 7));
    const month = Number(previous.start.slice(5, 7)) + months;
    const last = lastDay(Number(previous.start.slice(0, 4)), month);
    const same = `${last.slice(0, 8)}${today.slice(8)}`;
    return keyOf({ start: previous.start, end: same < last ? same : last });
  }
  // daysBetween counts both ends, hence the minus one: a period begun on the 11th has run 10 days
  // by the 20th, so the span ends 9 days after the previous start.
  return keyOf({ start: previous.start, end: addDays(previous.start, daysBetween(period.start, today) - 1) });
}

const isByMonths = ({ kind }: Period) => kind === 'month' || kind === 'quarter' || kind === 'year';
/**
 * Parsing the range again gives its usual key, so a full February becomes "2026-02" and matches
 * the name of a subject given that way.
 */
const keyOf = ({ start, end }: { start: string; end: string }) => parsePeriod(`${start}~${end}`).key;
