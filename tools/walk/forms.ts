/*
 * Lists the number forms of the interface as data: where each one is, what to press, which kind of
 * number to type and how to read back what was stored. Most entries also carry a colleague's
 * write, sent through the API between opening and saving, whose mark shows whether saving the form
 * kept it. Pieces shared by several forms are spread into `FORMS`, and their requests stay
 * functions until a tour is passed in. `textIn` looks up the interface text behind a message key
 * such as those in `open` and `save`.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Tour } from './tour.ts';

export interface Kind {
  /** Another one for each time. */
  of: (time: number) => number;
  decimals: number;
  /** People write it without marks for thousands. */
  ungrouped?: boolean;
  /** By how much what is stored is smaller. */
  scale?: number;
}

/**
 * The number depends on `time`, so a later save can be told from an earlier one: amounts go
 * 12573.1, 13573.1, and shares 0.85, 0.849, which is why shares need three decimals. With a scale
 * of 100, a part typed as 60.5 is stored as 0.605. `satisfies` keeps the literal names, on which
 * `takes` relies. A share would equal `MARK` only at time 80.
 */
export const KINDS = {
  amount: { of: (time: number) => 12_573.1 + 1000 * time, decimals: 2 },
  share: { of: (time: number) => 0.85 - time / 1000, decimals: 3 },
  part: { of: (time: number) => 60.5 + time, decimals: 1, scale: 100 },
  percentage: { of: (time: number) => 21 + time, decimals: 0 },
  port: { of: (time: number) => 8021 + time, decimals: 0, ungrouped: true },
} satisfies Record<string, Kind>;

/** A form that takes numbers. */
export interface Form {
  /** Those that are called alike up to a comma are tried one after the other: what the first has made the next changes. */
  name: string;
  address: string;
  /** What is pressed one after the other until its fields are there: message keys of texts, or selectors. */
  open?: string[];
  /** It is part of the page, not a dialog. */
  inPage?: boolean;
  /**
   * Only names in `KINDS` are accepted, so a new kind of number has to be added there first.
   */
  takes: keyof typeof KINDS;
  /** How many of its fields get a number, from the first on; one if absent. */
  fields?: number;
  /** Before anything is typed they hold numbers that are not stored. */
  proposes?: boolean;
  /** The button that saves, where it isn't the dialog's own. */
  save?: string;
  /** Reads what is stored. */
  read: (tour: Tour) => Promise<unknown>;
  /** Which numbers of that are meant: a part of their path. */
  at: string;
  /** What is written before, so that the form can be used. */
  beforehand?: Write;
  /** What a colleague writes in between: `MARK`, which must still be read afterwards. */
  colleague?: Write;
}

export interface Write {
  /**
   * Method and path in one string, parted by a space, such as 'PUT budgets/budget-1'.
   */
  call: `${'POST' | 'PUT'} ${string}`;
  /** Made from what is read: the first record of that name. */
  body: (first: (name: string) => object) => object;
}

/** A number that nobody else writes. */
export const MARK = 0.77;

/**
 * Returns a function, so nothing is sent while this module loads; the request goes out when `read`
 * is called with a tour.
 */
const get = (path: string) => (tour: Tour) => tour.ask('GET', path);
/**
 * A POST that only reads: these questions need a body.
 */
const query = (path: string, body: object) => (tour: Tour) => tour.ask('POST', path, body);
/**
 * Workspaces are read by evaluating an expression through the tour's `control`, not with `ask` as
 * the other forms are.
 */
const workspaces = ({ control }: Tour) => control.evaluate('window.qan.workspace.list()');

/**
 * The readings and the colleagues' writes share this month. If only one of them moved, a write
 * could fall outside what is read.
 */
const MONTH = '2026-12';
const includes = { dimensions: [] };
const timePeriod = { start: MONTH, end: MONTH };
const shop = 'prov/account/acc-aws-shop';
const colocation = 'prov/account/acc-manual-colo';
const data = 'prov/account/acc-gcp-data';
const films = 'prov/account/acc-baishan-films';
const edge = 'prov/account/acc-cloudflare-edge';
const organisation = 'domain/org-larkfield';
const ruleset = { rulesetId: 'rules-org-larkfield' };
/**
 * Read as it is, and written with '/set' after it.
 */
const combos = `${organisation}/ruleset/${ruleset.rulesetId}/combos`;

const manage = (account: string, what: string) => `/bills/account/${account}?tab=dataManagement&manage=${what}`;

/**
 * Shared by adding and changing a bill. The reading starts in October because the colleague's bill
 * is for 2026-10; a shorter span would miss its mark.
 */
const bill = {
  address: manage('acc-manual-colo', 'edit'),
  takes: 'amount',
  read: query(`${colocation}/bills`, {
    granularity: 'monthly',
    timePeriod: { start: '2026-10', end: MONTH },
    groupBy: 'service',
    includes,
    skipRows: true,
  }),
  at: 'bills.payment.curr.total',
  colleague: {
    call: `POST ${colocation}/raw`,
    body: () => ({ accountId: 'acc-manual-colo', billList: [{ month: '2026-10', amount: MARK }] }),
  },
} satisfies Partial<Form>;

const discount = {
  address: manage('acc-aws-shop', 'discount'),
  takes: 'share',
  read: get(`${shop}/discount`),
  at: 'detail.discount',
  colleague: {
    call: `PUT ${shop}/discount`,
    // The record goes back as it was read, but `detail` is replaced as a whole and then holds
    // nothing except the discount.
    body: first => ({ ...first('discountList'), detail: { discount: MARK } }),
  },
} satisfies Partial<Form>;

/**
 * The account is first marked as coming from a reseller through `beforehand`; the colleague then
 * changes only the factor of the record that was read.
 */
const reseller = {
  address: manage('acc-gcp-data', 'reseller'),
  takes: 'share',
  read: get(`${data}/reseller`),
  at: 'factor',
  beforehand: { call: `POST ${data}`, body: () => ({ ext: { fromReseller: true } }) },
  colleague: { call: `PUT ${data}/reseller`, body: first => ({ ...first('resellerList'), factor: MARK }) },
} satisfies Partial<Form>;

/** Renames the budget meanwhile. */
const budget = (id: string) =>
  ({
    address: `/budgets/${id}`,
    takes: 'amount',
    read: get(`budgets/${id}`),
    at: 'budgetPeriods.amount',
    colleague: { call: `PUT budgets/${id}`, body: first => ({ ...first('budget'), name: `Times ${MARK}` }) },
  }) satisfies Partial<Form>;

const alert = {
  address: '/budgets/budget-1',
  takes: 'percentage',
  read: get('budgets/budget-1/alert-rules'),
  at: 'thresholdPercentage',
  colleague: {
    call: 'POST budgets/budget-1/alert-rules',
    // Starts from an existing rule, so every field but the threshold has the value that was read.
    body: first => ({ ...first('alertRules'), thresholdPercentage: MARK }),
  },
} satisfies Partial<Form>;

/**
 * The colleague writes the description and leaves the prices alone, so the mark is text here,
 * 'Times 0.77', and lies outside the path in `at`.
 */
const cdnPrice = {
  address: manage('acc-baishan-films', 'cdnPricing'),
  takes: 'amount',
  read: get(films),
  at: 'cdnPriceCNY.price',
  colleague: { call: `POST ${films}`, body: () => ({ desc: `Times ${MARK}` }) },
} satisfies Partial<Form>;

/**
 * Used both in the question and in the colleague's write, so that both mean the same grouping and
 * the same group.
 */
const params = {
  includes,
  granularity: 'daily',
  groupBy: 'service',
  groupKey: 'All Groups(service)',
  applyToAll: false,
};
const anomaly = {
  takes: 'amount',
  save: 'bills:anomaly.confirm',
} satisfies Partial<Form>;
/**
 * Spreads `anomaly` for the kind and the save button. It has no colleague, so nothing is written
 * in between for the forms of a cost centre.
 */
const unitAnomaly = {
  ...anomaly,
  address: '/anomaly/domain/org-larkfield/unit/unit-commerce',
  read: query(`${organisation}/bills/anomaly`, { ...ruleset, unitId: 'unit-commerce', timePeriod }),
} satisfies Partial<Form>;
/** "Edit parameters" in the second column. */
const subscriptions = 'div + div > section > div > button:not([aria-label])';

/**
 * Takes percentages but reads fractions: 60.5 in the form is 0.605 under `coverage`. The
 * colleague's 0.77 is already in the stored form.
 */
const parts = {
  address: '/allocation/domain/org-larkfield?tab=accounts&account=acc-aws-shop',
  takes: 'part',
  save: 'bills:allocation.edit.done',
  read: query(combos, { accountId: 'acc-aws-shop', includes }),
  at: 'coverage',
  colleague: {
    call: `POST ${combos}/set`,
    // Aims at the rows that the search finds, not at a single one, and gives `unit-web` its part
    // of them.
    body: () => ({
      accountId: 'acc-aws-shop',
      all: true,
      filter: { search: 'OpenSearch', includes },
      units: [{ unitId: 'unit-web', coverage: MARK }],
    }),
  },
} satisfies Partial<Form>;

/**
 * Links to a workspace, except those whose address ends in 'local'. The forms put a section before
 * it, with or without the 'qancloud' label, to choose between a route and a shared database.
 */
const editor = 'a[href^="/workspaces/"]:not([href$="local"])';

/**
 * The shared pieces are only checked as partial forms; the type here makes sure that each entry is
 * complete. Spreads come before an entry's own fields, so an own field wins over a shared one.
 * Keep a form that adds ahead of its 'changed' partner.
 */
export const FORMS: Form[] = [
  { name: 'bill by hand', ...bill, open: ['bills:management.rawBill.add'], proposes: true },
  { name: 'bill by hand, changed', ...bill, open: ['td button[aria-label]'] },
  {
    name: 'discount',
    ...discount,
    open: ['bills:management.addDiscount'],
    proposes: true,
  },
  {
    name: 'discount, changed',
    ...discount,
    open: ['common:action.more', 'bills:management.editDiscount'],
  },
  {
    name: "reseller's factor",
    ...reseller,
    open: ['bills:reseller.periods.add'],
    proposes: true,
  },
  {
    name: "reseller's factor, changed",
    ...reseller,
    open: ['common:action.more', 'bills:reseller.override.editTitle'],
  },
  {
    name: 'exchange rate',
    address: '/exchange',
    open: ['td button[title]'],
    takes: 'amount',
    read: get('exchange'),
    at: 'userRate',
    colleague: {
      call: 'POST exchange/override',
      // Rates belong to a day, so the month becomes its first one, 2026-12-01.
      body: () => ({ date: `${MONTH}-01`, rateList: [{ currencyCode: 'CHF', rateValue: MARK }] }),
    },
  },
  {
    name: 'payable amount in place of a bill',
    address: manage('acc-aws-shop', 'override'),
    inPage: true,
    takes: 'amount',
    fields: 2,
    save: 'bills:management.save',
    read: query(`${shop}/bill/override/list`, { month: MONTH, groupBy: 'service', includes }),
    at: 'paymentOverride.value',
    colleague: {
      call: `POST ${shop}/bill/override`,
      // Month, grouping and `includes` match the question in `read`; otherwise the mark could be
      // stored where the reading doesn't look.
      body: () => ({
        timestamp: MONTH,
        groupBy: 'service',
        overrides: [{ groupKey: 'Amazon S3', payment: MARK, includes, disabled: false }],
      }),
    },
  },
  {
    name: 'budget',
    address: '/budgets',
    open: ['budget:budget.createBudget'],
    takes: 'amount',
    read: get('budgets'),
    at: 'budgetPeriods.amount',
    colleague: { call: 'POST budgets', body: first => ({ ...first('budgets'), name: `Times ${MARK}` }) },
  },
  {
    name: "budget's month",
    ...budget('budget-3'),
    open: ['budget:budget.period.add'],
    beforehand: { call: 'PUT budgets/budget-3', body: first => ({ ...first('budget'), budgetPeriods: [] }) },
  },
  { name: "budget's month, changed", ...budget('budget-1'), open: ['budget:budget.period.edit'] },
  {
    name: "budget's alert",
    ...alert,
    open: ['budget:budget.alertRule.create', 'budget:budget.alertRule.webhook', '[data-popover-content] button'],
    proposes: true,
  },
  {
    name: "budget's alert, changed",
    ...alert,
    open: ['budget:budget.alertRule.edit'],
  },
  { name: 'price of traffic', ...cdnPrice, open: ['bills:management.cdn.add'] },
  { name: 'price of traffic, changed', ...cdnPrice, open: ['common:action.more', 'bills:management.cdn.edit'] },
  {
    name: 'price of traffic with a base fee',
    address: manage('acc-cloudflare-edge', 'cdnPricing'),
    open: ['bills:management.cdn.add'],
    takes: 'amount',
    fields: 3,
    read: get(edge),
    at: 'ext.price',
    beforehand: { call: `POST ${edge}`, body: () => ({ ext: { billingMode: 'cdn-contract' } }) },
    colleague: { call: `POST ${edge}`, body: () => ({ desc: `Times ${MARK}` }) },
  },
  {
    name: 'increase that counts as an anomaly',
    ...anomaly,
    address: '/anomaly/account/acc-aws-shop',
    open: ['bills:anomaly.editParams'],
    read: query(`${shop}/bills/anomaly`, { ...params, timePeriod, skipGroups: true }),
    at: 'minIncreaseThreshold',
    colleague: {
      call: `POST ${shop}/bill/anomaly/params/ondemand`,
      // The mark goes into `alpha`, not into `minIncreaseThreshold`, which the form itself is read
      // by, so the two writes touch different fields.
      body: () => ({ ...params, params: { enabled: true, sensitivity: 100, newNormalDays: 7, alpha: MARK } }),
    },
  },
  {
    name: 'subscription that counts as an anomaly',
    ...anomaly,
    address: '/anomaly/account/acc-aws-shop',
    open: [subscriptions],
    read: query(`${shop}/bills/anomaly`, { ...params, timePeriod, skipGroups: true }),
    at: 'subscription.algoParams.max',
  },
  {
    name: "increase that counts as a cost centre's anomaly",
    ...unitAnomaly,
    open: ['bills:anomaly.editParams'],
    at: 'minIncreaseThreshold',
  },
  {
    name: "subscription that counts as a cost centre's anomaly",
    ...unitAnomaly,
    open: [subscriptions],
    at: 'subscription.algoParams.max',
  },
  {
    name: "cost centres' parts of a row",
    ...parts,
    open: ['td button[aria-haspopup="dialog"]', 'bills:allocation.edit.editSplit'],
  },
  {
    name: "cost centres' parts of chosen rows",
    ...parts,
    open: ['tbody td:first-child button', 'bills:allocation.edit.bulkAllocate'],
    proposes: true,
  },
  {
    name: 'database of a team',
    address: '/workspaces',
    open: ['common:workspace.addSectionLabel', 'common:workspace.sharedBadge'],
    takes: 'port',
    read: workspaces,
    at: 'sharedDb.port',
    proposes: true,
  },
  {
    name: 'database of a team, changed',
    address: '/workspaces',
    open: [`section:not(:has([aria-label="qancloud"])) ${editor}`],
    inPage: true,
    takes: 'port',
    read: workspaces,
    at: 'sharedDb.port',
  },
  {
    name: 'route to an engine',
    address: '/workspaces',
    open: ['common:workspace.addSectionLabel', 'common:workspace.custom', 'common:proxy.kind', 'common:proxy.kindHttp'],
    takes: 'port',
    read: workspaces,
    at: 'proxy.port',
    proposes: true,
  },
  {
    name: 'route to an engine, changed',
    address: '/workspaces',
    open: [`section:has([aria-label="qancloud"]) ${editor}`],
    inPage: true,
    takes: 'port',
    read: workspaces,
    at: 'proxy.port',
  },
];

const locales = join(import.meta.dirname, '..', '..', 'renderer', 'src', 'locales');

/** A text of the interface. */
export function textIn(language: string, key: string): string {
  // 'bills:anomaly.confirm' is split into the file bills.json and the path anomaly.confirm inside
  // it.
  const [file, path = ''] = key.split(':');
  // Read from disk at each call. A missing file throws here and does not lead to the English text.
  const texts: unknown = JSON.parse(readFileSync(join(locales, language, `${file}.json`), 'utf8'));
  // Walks down one name at a time; a missing level gives undefined for the rest of the path and
  // doesn't throw.
  const found = path.split('.').reduce((at, name) => (at as Record<string, unknown> | undefined)?.[name], texts);
  // A key that is missing, or that names a group of texts, is looked up in English. That is the
  // last resort, so a key must have its text there.
  return typeof found === 'string' ? found : textIn('en', key);
}
