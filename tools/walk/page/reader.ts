// Runs in the page: opens views and says which figures they show. What is written is read from the document; what a
// chart or a table draws is read from the properties with which React drew it, since neither writes down all of it.
import type { Chart, Figure, Opened, OpenedRow, Sight, Table } from '../Sight.ts';

interface Fiber {
  key: string | null;
  memoizedProps: Record<string, unknown> | null;
  stateNode: unknown;
  return: Fiber | null;
  child: Fiber | null;
  sibling: Fiber | null;
}

type Props = Record<string, unknown>;

interface TableModel {
  getPrePaginatedRowModel(): { rows: { id: string; original: Props; getValue(column: string): unknown }[] };
  getVisibleLeafColumns(): { id: string; accessorFn?: unknown; columnDef: { header?: unknown } }[];
  getRowCount(): number;
  setPageSize(rows: number): void;
  options: { manualPagination?: boolean };
}

const MONEY = /^(?:.*[·:] ?)?(-?)([A-Z]{0,3} ?\p{Sc}|[A-Z]{3} )([\d,]+\.\d\d)$/u;
/** As many as the engine sends at once. */
const ALL_ROWS = 1000;
/** An amount by which something has changed. */
const CHANGE = /^\s*[▲▼+−]/;
const SIGNS = /^[\s≈·/%()+−▲▼—:-]*$/;

/** What React has drawn: the fibres that an element itself knows may be those of the drawing before. */
function drawn(): Fiber {
  const root = document.querySelector('#root')!;
  const key = Object.keys(root).find(name => name.startsWith('__reactContainer$'))!;
  return (root as unknown as Record<string, { stateNode: { current: Fiber } }>)[key]!.stateNode.current;
}

/** The first properties of that name. */
function given<Value>(name: string): Value {
  for (const { memoizedProps } of fibersIn(drawn())) {
    const value = memoizedProps?.[name];
    if (value !== undefined) return value as Value;
  }
  throw new Error(`Nothing in the page is given "${name}"`);
}

function* fibersIn(root: Fiber): Generator<Fiber> {
  const waiting = [root.child];
  for (let fiber = waiting.pop(); fiber !== undefined; fiber = waiting.pop()) {
    if (!fiber) continue;
    yield fiber;
    waiting.push(fiber.sibling, fiber.child);
  }
}

const fiberAt = (element: Element) => [...fibersIn(drawn())].find(({ stateNode }) => stateNode === element)!;

const shell = () => {
  const found = [...document.querySelectorAll('main')].find(main => main.checkVisibility());
  if (!found) throw new Error('No view is open');
  return found;
};

/** What lies over the view is what the user sees. */
const front = () => [...document.querySelectorAll('[data-dialog-content]')].at(-1) ?? shell();

function cardOf(element: Element | null): string {
  // A button can't hold a heading.
  const card = element?.closest('section, article, [role="dialog"], button.rounded-card');
  if (!card) return '';
  return (
    card.getAttribute('aria-label') ?? card.querySelector('h2, h3, button.rounded-card .text-title')?.textContent ?? ''
  );
}

function hostOf(fiber: Fiber): Element | null {
  for (let inner: Fiber | null = fiber; inner; inner = inner.child) {
    if (inner.stateNode instanceof Element) return inner.stateNode;
  }
  return null;
}

function amountIn(text: string): { amount: number; currency: string } | undefined {
  const [, minus, sign, digits] = MONEY.exec(text.replaceAll('\u00A0', ' ').trim()) ?? [];
  if (digits === undefined) return undefined;
  const amount = Number(digits.replaceAll(',', ''));
  return { amount: minus ? -amount : amount, currency: sign!.trim() };
}

/** What parts of a whole there are said to be, in percent. */
function sharesIn(root: Element): string[] {
  const texts = [...root.querySelectorAll('span, td, dd, div')]
    .filter(each => each.children.length === 0 && each.checkVisibility())
    .map(each => each.textContent.trim());
  return texts.filter(text => /^[-−]?[\d,.]+ ?%$/.test(text));
}

/** Amounts with the text that stands before them; tables and charts apart. */
function figuresIn(root: Element): Figure[] {
  const figures: Figure[] = [];
  let label = '';
  let about = false;
  const visit = (node: Node) => {
    if (node.nodeType === Node.TEXT_NODE) {
      const text = node.textContent!.trim();
      if (text && !SIGNS.test(text)) {
        label = text;
        about = false;
      } else if (text.includes('≈')) about = true;
      return;
    }
    if (!(node instanceof Element) || !node.checkVisibility()) return;
    if (node instanceof SVGElement || node.tagName === 'TABLE') return;
    const short = node.textContent.length < 30;
    if (short && CHANGE.test(node.textContent)) return;
    const named = node.getAttribute('title') ?? node.getAttribute('aria-label') ?? '';
    const found = short
      ? (amountIn(named) ?? (node.children.length < 5 ? amountIn(node.textContent) : undefined))
      : undefined;
    if (found) {
      figures.push({ card: cardOf(node), label, about: about || node.textContent.includes('≈'), ...found });
      about = false;
      return;
    }
    for (const child of node.childNodes) visit(child);
  };
  visit(root);
  return figures;
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

function chartOf(props: Props): Omit<Chart, 'card'> | undefined {
  if (Array.isArray(props['groups']) && 'currency' in props && 'items' in ((props['groups'][0] as object) ?? {})) {
    const groups = props['groups'] as { name: string; prev?: number; items: { value: number }[] }[];
    const parts = groups.map(({ name, prev, items }) => ({
      name,
      amount: sum(items.map(({ value }) => value)),
      previous: prev,
    }));
    return { kind: 'treemap', total: sum(parts.map(({ amount }) => amount)), parts };
  }
  if (Array.isArray(props['rings']) && isNumber(props['total'])) {
    const rings = props['rings'] as { slices: { name: string; value: number }[] }[];
    const [ring] = rings;
    return {
      kind: 'ring',
      total: props['total'],
      parts: (ring?.slices ?? []).map(({ name, value }) => ({ name, amount: value })),
    };
  }
  if (Array.isArray(props['data']) && 'caption' in props && 'currency' in props) {
    const parts = (props['data'] as { name: string; value: number }[]).map(({ name, value }) => ({
      name,
      amount: value,
    }));
    return { kind: 'ring', total: sum(parts.map(({ amount }) => amount)), parts };
  }
  // Calendars are given days, too.
  const line = props['billType'] && props['start'] ? props['rows'] : props['start'] ? undefined : props['dailyBills'];
  if (Array.isArray(line) && 'currency' in props) {
    const metric = (props['billType'] ?? props['metric'] ?? 'payment') as 'payment' | 'invoice';
    const from = (props['start'] as string | undefined) ?? '';
    const to = (props['end'] as string | undefined) ?? '9';
    const posted = (line as BillOfDay[]).filter(
      ({ timestamp, noData }) => !noData && timestamp.slice(0, 10) >= from && timestamp.slice(0, 10) <= to,
    );
    const parts = posted.map(day => ({ name: day.timestamp.slice(0, 10), amount: day[metric].curr?.total ?? 0 }));
    return { kind: 'trend', total: sum(parts.map(({ amount }) => amount)), parts };
  }
  if (isPanel(props['model'])) {
    const { series, rows } = props['model'];
    const parts = series.map((name, place) => ({ name, amount: sum(rows.map(({ values }) => values[place] ?? 0)) }));
    return { kind: 'trend', total: sum(parts.map(({ amount }) => amount)), parts };
  }
  return undefined;
}

type BillOfDay = { timestamp: string; noData?: boolean } & Record<'payment' | 'invoice', { curr?: { total: number } }>;

interface Panel {
  series: string[];
  rows: { values: (number | undefined)[] }[];
}

const isPanel = (model: unknown): model is Panel =>
  typeof model === 'object' && model !== null && 'series' in model && 'rows' in model && 'usageMode' in model;

/** Where no change is to show, a row is given its own amount as the one before, which tells nothing of that time. */
function before(row: Props, metric: string): number | undefined {
  const { curr, prev } = (row[metric] ?? {}) as Partial<Record<'curr' | 'prev', { total?: number }>>;
  return prev?.total === curr?.total ? undefined : prev?.total;
}

function tableOf(model: TableModel, isCompared: boolean): Omit<Table, 'card'> {
  const { rows } = model.getPrePaginatedRowModel();
  const columns = model.getVisibleLeafColumns().filter(({ accessorFn }) => accessorFn);
  return {
    whole: !model.options.manualPagination || model.getRowCount() <= rows.length,
    columns: columns.map(({ id }) => id),
    rows: rows.map(row => {
      const values = columns.map(({ id }) => [id, row.getValue(id)] as const);
      const ids = Object.entries(row.original).filter(
        ([name, value]) => /id$/i.test(name) && typeof value === 'string',
      );
      return {
        key: row.id,
        name: values.map(([, value]) => value).find(value => typeof value === 'string') ?? row.id,
        ids: Object.fromEntries(ids) as Record<string, string>,
        amounts: Object.fromEntries(values.filter(([, value]) => isNumber(value))) as Record<string, number>,
        previous: isCompared
          ? { payment: before(row.original, 'payment'), invoice: before(row.original, 'invoice') }
          : {},
      };
    }),
  };
}

const addressNow = () => {
  const { pathname, search } = given<{ pathname: string; search: string }>('location');
  return pathname + search;
};

function read(root = front()): Sight {
  const charts: Chart[] = [];
  const days: Sight['days'] = [];
  const changes: Sight['changes'] = [];
  const tables = new Map<Element, Table>();
  for (const fiber of fibersIn(fiberAt(root))) {
    const props = fiber.memoizedProps;
    if (!props || typeof props !== 'object') continue;
    const model = props['table'] as TableModel | undefined;
    if (typeof model?.getPrePaginatedRowModel === 'function') {
      const table = hostOf(fiber)?.querySelector('table');
      if (table && !tables.has(table)) {
        // The change stands under an amount.
        const isCompared = table.querySelector('td :is(.text-rise, .text-fall)') !== null;
        tables.set(table, { card: cardOf(table), ...tableOf(model, isCompared) });
      }
      continue;
    }
    if (typeof props['date'] === 'string' && 'forecast' in props && 'room' in props) {
      const amount = (props['amount'] as { total: number } | undefined)?.total;
      if (amount !== undefined) days.push({ date: props['date'], amount, about: props['forecast'] === true });
      continue;
    }
    if (isNumber(props['curr']) && isNumber(props['prev']) && typeof props['currency'] === 'string') {
      const host = hostOf(fiber);
      if (host && !host.closest('table')) {
        changes.push({ card: cardOf(host), current: props['curr'], previous: props['prev'] });
      }
      continue;
    }
    const chart = chartOf(props);
    // What a chart is made of is handed on to the parts that draw it.
    if (chart && !charts.some(({ kind, total }) => kind === chart.kind && total === chart.total)) {
      charts.push({ card: cardOf(hostOf(fiber)), ...chart });
    }
  }
  return {
    address: addressNow(),
    figures: figuresIn(root),
    changes,
    charts,
    days,
    tables: [...tables.values()],
    selectors: [...root.querySelectorAll('[role="combobox"]')].map(each => each.getAttribute('aria-label') ?? ''),
    // Without a verdict its name stands there alone.
    balance: root.querySelector('section[aria-label="Balance"] > div:first-child > span:last-child')?.textContent,
    links: [...root.querySelectorAll('a[href^="/bills/"]')]
      .filter(link => !link.closest('aside, nav, [role="tablist"]'))
      .map(link => link.getAttribute('href')!),
    shares: sharesIn(root),
    notes: [...root.querySelectorAll('[role="status"], [role="alert"]')]
      .filter(note => note.checkVisibility())
      .map(note => note.textContent.trim())
      .filter(Boolean),
  };
}

/**
 * One that was really drawn: what waits for its size, such as a dashboard's panels, asks nothing before. On a busy machine
 * timers run ahead of that; a window that nobody sees draws none.
 */
const frame = () =>
  new Promise(resolve => {
    setTimeout(resolve, 500);
    requestAnimationFrame(() => setTimeout(resolve));
  });

/** Nothing is asked of the engine or saved any more, and what came is drawn. */
async function settled(patience = 300_000): Promise<void> {
  const client = given<{ isFetching(): number; isMutating(): number }>('client');
  const started = performance.now();
  let quiet = 0;
  while (quiet < 4 && performance.now() - started < patience) {
    await frame();
    const busy = [...document.querySelectorAll('[aria-busy="true"], [data-loading="true"], [data-working]')].some(
      each => each.checkVisibility(),
    );
    quiet = client.isFetching() || client.isMutating() || busy ? 0 : quiet + 1;
  }
}

async function open(path: string): Promise<Sight> {
  given<{ push(to: string): void }>('navigator').push(path);
  // The last view stays until the code of the next one is there. Addresses are put right by the view itself.
  const before = addressNow();
  for (let waited = 0; before !== path && addressNow() === before && waited < 300; waited++) await frame();
  await settled();
  return read();
}

/** Presses what has this text or name, the first or, with -1, the last of several. False where there is none. */
async function press(text: string, place = 0): Promise<boolean> {
  const isIt = (each: HTMLElement) =>
    each.checkVisibility() &&
    [each.textContent.trim(), each.getAttribute('aria-label'), each.getAttribute('title')].includes(text);
  const found = ['[role="radio"]', '[role="tab"]', 'button']
    .flatMap(kind => [...front().querySelectorAll<HTMLElement>(kind)].filter(isIt))
    .at(place);
  if (!found) return false;
  found.click();
  await frame();
  await settled();
  return true;
}

/** Opens a day of the calendar, or the first entry of a card's list, and reads what that shows. */
async function openIn(selector: string): Promise<Opened | undefined> {
  const opener = [...shell().querySelectorAll<HTMLElement>(selector)].find(each => each.checkVisibility());
  if (!opener) return undefined;
  const [own] = figuresIn(opener);
  opener.click();
  await frame();
  await settled();
  const below = opener.getAttribute('aria-controls');
  const sight = read((below && document.getElementById(below)) || front());
  if (below) opener.click();
  else document.querySelector<HTMLElement>('[data-dialog-content] [aria-label="Close"]')?.click();
  await frame();
  await settled();
  return { amount: own?.amount, sight };
}

interface Panes {
  closeTab(groupId: string, tabId: string): void;
  focusedGroupId: string;
  groups: { activeId: string; tabs: { id: string; path: string }[] }[];
}

const panes = () =>
  [...fibersIn(drawn())]
    .map(({ memoizedProps }) => memoizedProps?.['value'] as Panes | undefined)
    .find(each => each?.closeTab && each.groups)!;

/** The address that a button opens in a tab of its own. */
async function follow(text: string): Promise<string | undefined> {
  const link = [...shell().querySelectorAll<HTMLElement>('td button')].find(each => each.textContent.trim() === text);
  const before = panes().groups[0]!.tabs.length;
  link?.click();
  for (let waited = 0; link && panes().groups[0]!.tabs.length === before && waited < 600; waited++) await frame();
  const opened = panes();
  const [{ tabs, activeId }] = opened.groups as [Panes['groups'][0]];
  if (tabs.length === before) return undefined;
  opened.closeTab(opened.focusedGroupId, activeId);
  await frame();
  await settled();
  return tabs.find(({ id }) => id === activeId)!.path;
}

const agentPart = (name: string) =>
  [...fibersIn(drawn())].find(({ memoizedProps }) => memoizedProps?.[name] !== undefined);

/** Opens the agent beside the page, or closes it. */
async function toggleAgent(name: string): Promise<void> {
  const button = () => document.querySelector<HTMLElement>(`button[aria-label="${name}"]`);
  for (let waited = 0; !button() && waited < 600; waited++) await frame();
  button()!.click();
  await frame();
  await settled();
}

/** What the agent is told of the open view with each question. */
function agentContext(): unknown {
  return agentPart('onRemoveReport')?.memoizedProps!['context'];
}

/** What the agent is asked when somebody wants the view analysed. */
async function analysis(): Promise<unknown> {
  const before = agentPart('firstQuestion')?.key;
  if (!(await press('Analyze with Tesvo'))) return undefined;
  for (let waited = 0; agentPart('firstQuestion')?.key === before && waited < 3600; waited++) await frame();
  const question = agentPart('firstQuestion')?.memoizedProps!['firstQuestion'];
  await toggleAgent('Close TESVO Agent');
  return question;
}

/** Has the engine send all rows of the tables that it pages. */
async function unfold(root: Element): Promise<void> {
  const paged = new Set<TableModel>();
  for (const { memoizedProps } of fibersIn(fiberAt(root))) {
    const model = memoizedProps?.['table'] as TableModel | undefined;
    if (!model?.options?.manualPagination) continue;
    if (model.getPrePaginatedRowModel().rows.length < model.getRowCount()) paged.add(model);
  }
  if (!paged.size) return;
  for (const model of paged) model.setPageSize(ALL_ROWS);
  await frame();
  await settled();
}

/** Opens a row of the view's table and reads each part of its details. */
async function openRow(place: number): Promise<OpenedRow | undefined> {
  const expand = [...front().querySelectorAll<HTMLElement>('td button[aria-label="Expand"]')][place];
  if (!expand) return undefined;
  const line = expand.closest('tr')!;
  const { id } = [...fibersIn(fiberAt(line))].find(({ memoizedProps }) => memoizedProps?.['row'])!.memoizedProps![
    'row'
  ] as { id: string };
  expand.click();
  await frame();
  await settled();
  // The table may be drawn anew meanwhile.
  const collapse = () => front().querySelector<HTMLElement>('td button[aria-label="Collapse"]');
  const detail = () => collapse()?.closest('tr')?.nextElementSibling;
  const tabs = [...(detail()?.querySelector('[role="tablist"]')?.querySelectorAll('[role="tab"]') ?? [])];
  const parts: OpenedRow['parts'] = [];
  for (const name of tabs.length ? tabs.map(tab => tab.textContent.trim()) : ['']) {
    const tab = [...(detail()?.querySelectorAll<HTMLElement>('[role="tab"]') ?? [])].find(
      each => each.textContent.trim() === name,
    );
    tab?.click();
    await frame();
    await settled();
    const unfolded = detail();
    if (unfolded) await unfold(unfolded);
    const shown = detail();
    if (shown) parts.push({ name, sight: read(shown) });
  }
  collapse()?.click();
  await frame();
  return { key: id, parts };
}

Object.assign(window, {
  walk: { open, read, settled, press, openRow, openIn, follow, toggleAgent, agentContext, analysis },
});
