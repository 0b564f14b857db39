/*
 * Opens the views of a subject one after the other and turns what they show into facts, which the
 * shared findings compare when their `of` texts are equal. Control goes from the public methods to
 * the tour, which opens and presses, and then to private helpers that end in `#add`, `#judge` or
 * `#total`. The tour works on the page that is open, so presses, opened rows and downloads must
 * follow the `#open` they belong to. A helper files an amount under another bill, such as that of
 * a single day or of the time before, by passing on a changed subject.
 */
import { daysBetween, isCompared, parsePeriod } from '#common/period.ts';
import type { DataTools } from './dataTools.ts';
import type { Findings } from './Findings.ts';
import { evidenceOf, totalsOfFile } from './handedOn.ts';
import type { Chart, OpenedRow, Sight, Table } from './Sight.ts';
import { addressOf, lostOnTheWay, nameOf, previousSpan, type Scope, type ScopeKind, type Subject } from './subjects.ts';
import type { Setting, Tour } from './tour.ts';

/** What an explorer's charts and tables divide a cost by, under the names of their buttons. */
type Buttons = Partial<Record<string, string>>;

/**
 * The keys are the texts of the buttons that `explorer` presses; the values become the start of a
 * fact's `of`, so the same thing needs the same word here, in TABLES and in CARDS.
 */
const CHARTS: Record<ScopeKind, Buttons> = {
  account: { Group: 'group' },
  all: { Group: 'account', 'By provider': 'provider' },
  // What a cost centre bears itself is no part of those below it.
  organisation: { 'Cost center': 'cost centre', Account: 'account' },
  cluster: { Breakdown: 'group' },
};
const CHART_TYPES: Record<string, Chart['kind']> = { Treemap: 'treemap', 'Pie chart': 'ring' };
/**
 * An empty value means that the table's sum is compared but its rows aren't filed by name.
 */
const TABLES: Record<ScopeKind, Buttons> = {
  account: { 'By period': '', Breakdown: '', 'By group': 'group' },
  all: { 'By period': '', 'By provider': '', 'By service': 'service', 'By account': 'account' },
  organisation: {
    'By period': '',
    'By Group': '',
    'By provider': '',
    'By Cost center': 'cost centre',
    'By Account': 'account',
  },
  cluster: { 'By period': '', 'By group': 'group' },
};
/** Lists beside the charts, by the headings of their cards. */
const CARDS: Buttons = {
  'By Service': 'group',
  'By Account': 'account',
  'By Cloud provider': 'provider',
  'Cloud provider': 'provider',
  'By Cost center': 'cost centre',
};

/**
 * Anchored at the start, which is why "Period total" is listed beside "Total". The word boundary
 * lets "Payment (USD)" pass and keeps "Payments" out.
 */
const TOTAL = /^(Payment|Invoice|Period total|Covered total|Total|Payable|Range payment|Cost of the month)\b/;

/**
 * A row without the column counts as zero.
 */
const sumOf = ({ rows }: Table, column: string) => rows.reduce((sum, { amounts }) => sum + (amounts[column] ?? 0), 0);
/** These don't say that something costs nothing, but that it can't be told here. */
const DECLINED = /^(Monthly bills only|No resource bills)/;
/**
 * One such note is enough to decline for the whole view.
 */
const declines = ({ notes }: Sight) => notes.some(note => DECLINED.test(note));

/** Several are billed at their own pace, so that nobody else knows how much of the time before counts. */
const isOfOneAccount = ({ kind }: Scope) => kind === 'account' || kind === 'cluster';

const said = (notes: readonly string[]) => notes.join(' / ').slice(0, 80);

/**
 * The first match counts, so the order of the figures matters. Amounts marked as approximate are
 * passed over, since they are compared as estimates.
 */
const headOf = ({ figures }: Sight) => figures.find(({ label, about }) => !about && TOTAL.test(label));

/** Names that stand for one thing each. */
function distinct<Named extends { name: string }>(list: readonly Named[]): Named[] {
  // A name that occurs twice is dropped altogether, not reduced to one, because nobody could tell
  // which entry another view means: of A, B, A only B is left.
  const counts = Map.groupBy(list, ({ name }) => name);
  return list.filter(({ name }) => name && name !== 'Others' && counts.get(name)!.length === 1);
}

/** Reads one view after the other, and notes what they say of the same things. */
export class Visitor {
  readonly #tour: Tour;
  readonly #tools: DataTools;
  readonly #findings: Findings;
  /**
   * Part of each fact's `of`, so what was read on different days isn't compared.
   */
  readonly #today: string;
  /**
   * Needed only by `#compared`, for how far the bills lag behind today.
   */
  readonly #billed: string;

  constructor(tour: Tour, tools: DataTools, findings: Findings, { today, billed = today }: Setting) {
    this.#tour = tour;
    this.#tools = tools;
    this.#findings = findings;
    this.#today = today;
    this.#billed = billed;
  }

  /** All that is known of one subject, and what it is compared with. */
  async visit(subject: Subject): Promise<void> {
    // Only the first row of each table is opened.
    await this.explorer(subject, [0]);
    if (subject.scope.kind !== 'cluster' && !subject.filter) await this.overview(subject);
    const hasBefore = isCompared(parsePeriod(subject.period, this.#today), this.#today);
    // Amounts that views give for the time before are filed under that earlier period. Reading the
    // explorer of that period supplies the bill they are compared with.
    if (hasBefore && isOfOneAccount(subject.scope)) await this.figures(this.#compared(subject));
    await this.handedOn(subject);
    if (subject.scope.kind !== 'cluster' && !subject.filter) await this.#heard(subject);
  }

  async overview(subject: Subject): Promise<void> {
    const tab = subject.scope.kind === 'organisation' ? 'brief' : 'overview';
    const view = await this.#open(subject, tab);
    // This step and the next two use the sight taken when the view was opened; the ones after them
    // open things in the page itself.
    this.#headline(view);
    this.#lists(view);
    await this.#posted(view, headOf(view.sight)?.amount);
    await this.#entries(view);
    await this.#day(view);
    await this.#analysis(view);
  }

  /** What stands at the head of an explorer and in its first table, so that others can be compared with it. */
  async figures(subject: Subject): Promise<void> {
    const view = await this.#open(subject, 'explorer');
    this.#headline(view);
    // Has to be the word that `explorer` uses for the same rows, or the facts of the two periods
    // wouldn't meet. With `groupBy` set, an account's rows go under that instead of "group".
    const kind = { account: subject.groupBy ?? 'group', all: 'service', organisation: '', cluster: 'group' }[
      subject.scope.kind
    ];
    if (view.sight.tables[0]) this.#rows(view, view.sight.tables[0], kind, 'table');
  }

  async explorer(subject: Subject, openedRows: readonly number[]): Promise<void> {
    const { scope } = subject;
    const view = await this.#open(subject, 'explorer');
    this.#headline(view);
    this.#lists(view);
    // What is expected of a period has nothing to do with the month that its calendar shows.
    const next = await this.#tour.press('Next month');
    // The subject stays the same although the calendar has moved on, so the estimate must still
    // equal the one read before.
    if (next) this.#headline({ ...view, sight: next, place: `${view.place} after "Next month"` }, true);
    // Without a table there is nothing to divide, and the buttons below are left alone.
    if (!view.sight.tables.length) return;

    // Only "group" gives way to what the subject is grouped by; the other words and the empty one
    // stay.
    const named = (by = '') => (by === 'group' && subject.groupBy) || by;
    for (const [name, by] of Object.entries(CHARTS[scope.kind])) {
      // A button that isn't there is no contradiction; its charts are skipped.
      if (!(await this.#tour.press(name))) continue;
      for (const [type, kind] of Object.entries(CHART_TYPES)) {
        const sight = await this.#tour.press(type);
        const chart = sight?.charts.find(each => each.kind === kind);
        // A chart that is missing after its button was pressed is passed on as undefined, which
        // counts as a total of nothing and so contradicts a bill with an amount.
        if (sight) this.#chart(view, chart, named(by), `chart "${name}", ${type}`);
      }
    }
    for (const [name, by] of Object.entries(TABLES[scope.kind])) {
      // Charts have such names, too.
      const sight = await this.#tour.press(name, -1);
      // Where an account or a cluster has no button for its groups, the first table of the view as
      // it was opened is taken for theirs.
      const isOnly = scope.kind !== 'all' && by === 'group';
      const table = (sight ?? (isOnly ? view.sight : undefined))?.tables[0];
      if (!table) continue;
      const place = `table "${name}"`;
      if (by !== 'cost centre') this.#total(view, sumOf(table, subject.metric), place);
      this.#rows(view, table, named(by), place);
      // The key begins with the date of the row's period; ten characters keep "2025-03-01" and
      // leave "2025-03" whole.
      const period = name === 'By period' ? table.rows[0]?.key.slice(0, 10) : undefined;
      const followed = period && (await this.#tour.follow(period));
      if (followed) {
        // The opened address must carry everything of this subject except the period, which is now
        // that of the row.
        const lost = lostOnTheWay(followed, { ...subject, period }, this.#today);
        this.#judge(view, !lost.length, `${lost.join(', ')} in ${followed}, opened`, place);
      }
      for (const { key, amounts } of name === 'By period' ? table.rows : []) {
        // ISO dates sort as text, and a shorter key comes before a longer one that starts with it:
        // on 2025-03-15 the row "2025-03" isn't to come, while "2025-04" is. A row that is to come
        // may only stand there with an amount.
        const isOver = key.slice(0, 10) <= this.#today;
        this.#judge(view, isOver || !!amounts['payment'], `${key}, which is to come,`, place, amounts['payment']);
      }
      // Stays inside the loop, since a row is opened in the table that was pressed last.
      for (const at of openedRows) {
        const opened = await this.#tour.openRow(at);
        if (opened) this.#details(view, table, opened, place);
      }
    }
  }

  /** What files and the agent are given of an explorer. */
  async handedOn(subject: Subject): Promise<void> {
    const view = await this.#open(subject, 'explorer');
    await this.#agent(view);
    // Files are of one month, and of whole accounts and organisations.
    const isWhole = !subject.filter && !subject.scope.path.includes('/unit/');
    // "2025-03" is offered as a file; a single day such as "2025-03-01" isn't.
    const isOffered = isWhole && /^\d{4}-\d\d$/.test(subject.period);
    const file = isOffered ? await this.#tour.download() : undefined;
    if (!file) return;
    const { currency, ...totals } = totalsOfFile(file);
    for (const metric of ['payment', 'invoice'] as const) {
      // The file's currency replaces the subject's, and each metric is filed under its own name,
      // whichever one the view was opened with.
      this.#total({ ...view, subject: { ...view.subject, metric, currency } }, totals[metric], 'download');
    }
  }

  /** The agent is told of what is on the screen, and nothing else. */
  async #agent(view: View): Promise<void> {
    const context = await this.#tour.agentContext();
    if (!context) return;
    const { period = '', currency, scopeId, filters = [] } = context;
    // Written as a query so that the check for links can be used for it. It names no metric, so
    // the subject is checked as one of payments.
    const told = new URLSearchParams({ period: period.replaceAll(' ', ''), currency });
    const lost = lostOnTheWay(`?${told.toString()}`, { ...view.subject, metric: 'payment' }, this.#today);
    if (scopeId && scopeId !== view.subject.scope.id) lost.push(scopeId);
    // Only the number is checked: one filter if the subject has one, else none.
    if (filters.length !== (view.subject.filter ? 1 : 0)) lost.push(`${filters.length} filters`);
    this.#judge(view, !lost.length, `${lost.join(', ')}, told to the agent`, 'agent');
  }

  /** What the agent hears when it asks for the same by itself. */
  async #heard(subject: Subject): Promise<void> {
    const asked = { ...subject, metric: 'payment' } as const;
    // There is no page to point to, so the address names the tool and what it was asked.
    const view = { subject: asked, address: `qan_bills ${nameOf(asked)}`, place: 'agent' };
    this.#total(view, await this.#tools.bill(asked), 'qan_bills');
  }

  /** What comes with the question for an analysis. */
  async #analysis(view: View): Promise<void> {
    const question = await this.#tour.analysis();
    if (!question) return;
    // The context is read again here, now that the question has been put.
    await this.#agent(view);
    const { metric, total, previous, isWhole } = evidenceOf(question);
    const told = { ...view, subject: { ...view.subject, metric } };
    this.#total(told, total, 'evidence for the agent');
    // Tested against undefined and not for truth, so that an earlier amount of 0 is compared, too.
    if (previous !== undefined) this.#earlier(told, 'total', previous, 'evidence for the agent, before', isWhole);
  }

  async home(subject: Subject): Promise<void> {
    const sight = await this.#tour.open('/');
    // The address carries no period or currency, so the caller must pass the subject that the home
    // view shows by itself.
    this.#headline({ subject, sight, address: '/', place: 'home' });
  }

  /** A dashboard's panels, by their titles. */
  async dashboard(id: string, panels: Record<string, Subject>): Promise<void> {
    const address = `/dashboard/${id}`;
    const sight = await this.#tour.open(address);
    for (const [title, subject] of Object.entries(panels)) {
      // The heading may go on after the title. Without such a chart the total is undefined, which
      // counts as zero.
      const chart = sight.charts.find(({ card }) => card.startsWith(title));
      this.#total({ subject, address, place: 'dashboard' }, chart?.total, `"${title}"`);
    }
  }

  /** The list of all clusters. */
  async clusters(subjects: readonly Subject[], names: Record<string, string>): Promise<void> {
    // The list must not be empty, and its subjects must share period and currency: only those of
    // the first go into the address.
    const [{ period, currency }] = subjects as [Subject];
    const address = `/k8s?period=${period}&currency=${currency}`;
    const sight = await this.#tour.open(address);
    for (const subject of subjects) {
      // `names` leads from a cluster's id to the heading of its card. A card that isn't found
      // counts as an amount of zero.
      const figure = sight.figures.find(({ card }) => card === names[subject.scope.id]);
      this.#total({ subject, address, place: 'clusters' }, figure?.amount, 'card');
    }
  }

  /** What the engine calls no bill yet isn't shown as an amount. */
  async #posted(view: View, amount: number | undefined): Promise<void> {
    const { scope, period, currency } = view.subject;
    const { kind, start } = parsePeriod(period, this.#today);
    // The engine is asked for one month or one day, and only about everything or one account; the
    // rest is left unjudged.
    if (scope.kind === 'organisation' || scope.kind === 'cluster' || (kind !== 'month' && kind !== 'day')) return;
    const path = scope.kind === 'all' ? 'prov/bills' : `prov/account/${scope.id}/bills`;
    // A month is asked for as "2025-03", a day as "2025-03-05". Start and end are the same, since
    // one period is wanted.
    const timestamp = kind === 'month' ? start.slice(0, 7) : start;
    const { dataPlane } = await this.#tour.ask<{ dataPlane?: { bills?: { noData?: boolean }[] } }>('POST', path, {
      granularity: kind === 'month' ? 'monthly' : 'daily',
      timePeriod: { start: timestamp, end: timestamp },
      groupBy: 'service',
      toCurrency: currency,
      ...(scope.kind === 'all'
        ? { filters: [], userShareOnly: false, teamShareOnly: { enabled: false, teamId: '' } }
        : { includes: { dimensions: [] }, skipRows: true }),
    });
    // `every` is true of an empty list, and an absent one counts likewise: no bills at all means
    // that the bill is missing.
    const isMissing = dataPlane?.bills?.every(({ noData }) => noData) ?? true;
    // For a missing bill even a shown 0 is wrong; only the absence of an amount will do.
    this.#judge(view, !isMissing || amount === undefined, 'a bill that the engine has not yet, total', 'head', amount);
  }

  async #open(subject: Subject, tab: string): Promise<View> {
    const address = addressOf(subject, tab);
    const { kind, start } = parsePeriod(subject.period, this.#today);
    // A month that hasn't begun shows the current one, under its own name.
    const isToCome = start > this.#today && ['month', 'quarter', 'year'].includes(kind);
    // The address keeps the period that was asked for; only the facts move. On 2025-03-15 the view
    // of 2025-05 is compared with those of 2025-03.
    const shown = isToCome ? { ...subject, period: this.#today.slice(0, 7) } : subject;
    return { subject: shown, sight: await this.#tour.open(address), address, place: `${subject.scope.kind} ${tab}` };
  }

  #add({ subject, address, place }: Place, of: string, amount: number | string | undefined, at: string): void {
    this.#findings.add({
      of: `${of} of ${nameOf(subject)}, on ${this.#today}`,
      amount,
      address,
      place: `${place}: ${at}`,
    });
  }

  #judge({ subject, address, place }: Place, isTrue: boolean, what: string, at: string, amount?: number): void {
    const of = `${what} of ${nameOf(subject)}, on ${this.#today}`;
    this.#findings.judge(isTrue, { of, amount, address, place: `${place}: ${at}` });
  }

  #total(view: Place, amount: number | undefined, at: string): void {
    this.#add(view, 'total', amount, at);
  }

  #headline(view: View, onlyEstimate = false): void {
    const { subject, sight } = view;
    const total = headOf(sight);
    const estimate = sight.figures.find(({ label, about }) => about && label === 'Period-end estimate');
    if (estimate) this.#add(view, 'estimate', estimate.amount, 'estimate');
    if (onlyEstimate) return;

    // A view that declines says nothing of the total. One that merely lacks it is filed below with
    // an undefined amount, and its notes stand in for the label.
    if (!total && declines(sight)) return;
    this.#total(view, total?.amount, total ? total.label.replace(/ \(.*/, '') : said(sight.notes));
    if (sight.balance) {
      // It is the account's, whatever period is looked at.
      this.#add(
        { ...view, subject: { ...subject, period: 'any time', metric: 'payment' } },
        'balance',
        sight.balance,
        'balance',
      );
    }
    // Matches "Whole previous period" and "Previous period". The first kind is compared with all
    // of the earlier time, not only with as much of it as has passed in this one.
    const previous = sight.figures.find(({ label }) => /^(Whole p|P)revious period$/.test(label));
    if (previous) this.#earlier(view, 'total', previous.amount, previous.label, previous.label.startsWith('Whole'));
    const change = subject.scope.kind === 'cluster' ? sight.changes[0] : undefined;
    if (change) this.#earlier(view, 'total', change.previous, 'change');
    // A figure whose label is a date belongs to that day's bill, so it meets what the calendar
    // says of the same day.
    for (const { label, amount } of sight.figures.filter(({ label }) => /^\d{4}-\d\d-\d\d$/.test(label))) {
      this.#total({ ...view, subject: { ...subject, period: label } }, amount, 'an anomaly');
    }
    for (const link of sight.links) {
      const lost = lostOnTheWay(link, subject, this.#today);
      this.#judge(view, !lost.length, `${lost.join(', ')} in ${link}, a link`, 'links');
    }
    // A table's shares add up: beside what was refunded, others are larger.
    const isRefunded = sight.tables.some(({ rows }) => rows.some(({ amounts }) => (amounts['payment'] ?? 0) < 0));
    const impossible = (isRefunded ? [] : sight.shares).filter(
      share => /^[-−]|^[1-9]\d\d/.test(share) && !/^100(\.0+)?\b/.test(share),
    );
    this.#judge(view, !impossible.length, `a share of ${impossible.join(', ')}`, 'shares');

    const { kind, start, end } = parsePeriod(subject.period, this.#today);
    const trend = sight.charts.find(chart => chart.kind === 'trend');
    if (trend && subject.scope.kind === 'account') this.#total(view, trend.total, 'daily trend');
    // Days outside the period and days that are only estimated would spoil the sum below.
    const posted = sight.days.filter(({ about, date }) => !about && date >= start && date <= end);
    // Without posted days no sum is filed, since it would claim a bill of zero.
    if (kind === 'month' && posted.length && subject.scope.kind === 'account') {
      const sum = posted.reduce((all, { amount }) => all + amount, 0);
      this.#total(view, sum, 'days of the calendar');
    }
  }

  /** What the first entry of each list opens adds up to it, or repeats it. */
  async #entries(view: View): Promise<void> {
    for (const card of new Set(view.sight.figures.map(figure => figure.card))) {
      // A figure without a card gives an empty heading and is skipped. JSON.stringify puts the
      // heading in quotes for the selector.
      const opened = card && (await this.#tour.openIn(`section[aria-label=${JSON.stringify(card)}] li > button`));
      if (!opened || opened.amount === undefined) continue;
      const { amount, sight } = opened;
      const amounts = sight.figures.map(figure => figure.amount);
      // With neither amounts nor notes there is nothing to hold against the entry.
      if (!amounts.length && !sight.notes.length) continue;
      const sum = amounts.reduce((all, each) => all + each, 0);
      // An entry of 30 may open 20 and 10, which add up to it, or 30, 20 and 10, which repeat it;
      // adding up the latter would give 60.
      const isRepeated = amounts.some(each => Math.abs(each - amount) < 0.01);
      const entry = `${view.subject.groupBy ?? ''} card "${card}", first entry`.trim();
      // Both facts get the same `of`, so the entry is compared with what it opened.
      this.#add(view, entry, amount, `card "${card}"`);
      this.#add(view, entry, isRepeated ? amount : sum, `${entry} opened ${said(sight.notes)}`);
    }
  }

  /** What a day of the calendar opens. */
  async #day(view: View): Promise<void> {
    // The first day that has a final amount other than zero.
    const day = view.sight.days.find(({ about, amount }) => !about && amount);
    const opened = day && (await this.#tour.openIn(`button[aria-label*="${day.date}"]`));
    if (!opened) return;
    const ofDay = { ...view, subject: { ...view.subject, period: day.date } };
    this.#total(ofDay, day.amount, 'a day of the calendar');
    const total = opened.sight.figures.find(({ label }) => label === 'Total');
    // If the opened day shows no total, undefined is filed and contradicts the calendar's amount.
    this.#total(ofDay, total?.amount, 'a day that was opened');
  }

  #lists(view: View): void {
    for (const [card, by] of Object.entries(CARDS)) {
      // Labels such as "3 items" count a list's entries and name none of them.
      const listed = view.sight.figures.filter(figure => figure.card === card && !/^\d+ items?$/.test(figure.label));
      for (const { label, amount } of distinct(listed.map(figure => ({ ...figure, name: figure.label })))) {
        this.#add(view, `${by} "${label}"`, amount, `card "${card}"`);
      }
    }
  }

  #chart(view: View, chart: Chart | undefined, by: string, at: string): void {
    // Nothing can be drawn of what is below zero.
    const bill = headOf(view.sight);
    // A bill of zero or less may go without a chart. If the chart shows a total nevertheless, it
    // is compared like any other.
    if (bill && bill.amount <= 0 && !chart?.total) return;
    if (by !== 'cost centre') this.#total(view, chart?.total, at);
    // Comes after the total, so that a missing chart has been noted by then.
    if (!by || !chart) return;
    for (const { name, amount, previous } of distinct(chart.parts)) {
      this.#add(view, `${by} "${name}"`, amount, `${at}, a part`);
      // One part with an earlier amount shows that the chart compares at all; only then does its
      // absence on another part mean "not shown".
      if (chart.parts.some(part => part.previous !== undefined))
        this.#change(view, `${by} "${name}"`, amount, previous, at);
      if (previous) this.#earlier(view, `${by} "${name}"`, previous, `${at}, a part's change`);
    }
  }

  /** Where one view shows that something has changed, others that show changes do so, too. */
  #change(view: View, of: string, amount: number | undefined, previous: number | undefined, at: string): void {
    // From 100 to 100.005 nothing is shown, from 100 to 120 something is. A missing current amount
    // counts as 0, a missing earlier one as no change.
    const isShown = previous !== undefined && Math.abs(previous - (amount ?? 0)) > 0.01;
    this.#add(view, `change of ${of}`, isShown ? 'shown' : 'not shown', at);
  }

  /** What a view says of the time before: of one account the same as the bill of that time. */
  #earlier(view: Place, of: string, amount: number, at: string, whole = false): void {
    const { subject } = view;
    // For one account the amount is filed as the earlier period's own, where it meets that bill.
    // For other scopes it stays with this subject as "total before" and meets only what other
    // views say of the time before.
    if (isOfOneAccount(subject.scope)) this.#add({ ...view, subject: this.#compared(subject, whole) }, of, amount, at);
    else this.#add(view, `${of} before`, amount, at);
  }

  /** The same of the time with which it is compared. */
  #compared(subject: Subject, whole = false): Subject {
    // The scope's own lag and the delay of the bills add up, so that an unfinished period is
    // compared with as much of the earlier one as has been billed.
    const lag = (subject.scope.lag ?? 0) + daysBetween(this.#billed, this.#today) - 1;
    return { ...subject, period: previousSpan(subject.period, this.#today, { lag, whole }) };
  }

  #rows(view: View, { rows, columns }: Table, by: string, at: string): void {
    const { metric, scope } = view.subject;
    // Takes the account's id off the end of its name: "Main 1234" with the id 1234 becomes "Main",
    // as lists without ids write it.
    const named = rows.map(row => ({ ...row, name: row.name.replace(` ${row.ids['accountId']}`, '') }));
    if (by) {
      for (const { name, amounts, previous } of distinct(named)) {
        this.#add(view, `${by} "${name}"`, amounts[metric], `${at}, a row`);
        // Asks for the key, not the value: a table that compares but has nothing for this row
        // still says "not shown".
        if (metric in previous) this.#change(view, `${by} "${name}"`, amounts[metric], previous[metric], at);
        if (previous[metric]) this.#earlier(view, `${by} "${name}"`, previous[metric], `${at}, a row's change`);
      }
    }
    // Some rows are scopes of their own.
    for (const { key, ids, amounts } of rows) {
      // With a "unit" column the row's data hold the id; in the table of everything a key that
      // begins with "acc-" is one itself. Other rows are no scopes.
      const id = columns.includes('unit')
        ? ids['id']
        : scope.kind === 'all' && key.startsWith('acc-')
          ? key
          : undefined;
      if (!id) continue;
      // Done even when `by` is empty. Only the id is exchanged; the rest of the scope stays.
      this.#total({ ...view, subject: { ...view.subject, scope: { ...scope, id } } }, amounts[metric], `${at}, a row`);
    }
  }

  #details(view: View, table: Table, { key, parts }: OpenedRow, at: string): void {
    const row = table.rows.find(each => each.key === key);
    if (!row) return;
    const whole = `${at}, row "${row.name}"`;
    // The row's own amount comes first; the tabs that show the whole row are filed under the same
    // text and must agree with it.
    this.#add(view, whole, row.amounts['payment'], at);
    for (const { name, sight } of parts) {
      const place = `${at}, details "${name}"`;
      // What is said to be shown alone, such as one account of several.
      const chosen = sight.figures.find(({ label }) => label === 'Payment')?.amount;
      // A tab with a selector for periods that names no payment may show just one of several
      // periods, so it can't be held against the row.
      if (chosen === undefined && sight.selectors.includes('Period')) continue;
      // The chosen amount becomes part of the text, so such a tab is compared with its own
      // statement and not with the whole row.
      const shown = chosen === undefined ? whole : `${whole}, of which ${chosen}`;
      if (chosen !== undefined) this.#add(view, shown, chosen, `${place} says`);
      const counted = sight.figures.find(({ label }) => /^\d+ items?$/.test(label));
      const [inner] = sight.tables;
      const nothing = `${place} ${said(sight.notes)}`;
      // The amount beside the count of items is preferred to adding up rows. A table is added up
      // only if rows of other pages are known, too, or its sum would be short. Last come notes,
      // which say that there is nothing.
      if (counted) this.#add(view, shown, counted.amount, place);
      else if (inner?.whole && inner.rows.length) this.#add(view, shown, sumOf(inner, 'payment'), place);
      else if (sight.notes.length && !declines(sight)) this.#add(view, shown, undefined, nothing);
    }
  }
}

interface Place {
  /**
   * The bill that a fact is filed under; it may differ from what the address asks for.
   */
  subject: Subject;
  address: string;
  place: string;
}

interface View extends Place {
  /**
   * As it was when the view was opened; later presses return sights of their own and leave this
   * one as it is.
   */
  sight: Sight;
}
