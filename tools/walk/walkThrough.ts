import { addDays, defaultPeriodKey, monthBefore, monthEnd, shiftMonth, weekKeyOf } from '#common/period.ts';
import type { Findings } from './Findings.ts';
import { startDataTools } from './dataTools.ts';
import * as scopes from './subjects.ts';
import type { Scope, Subject } from './subjects.ts';
import { type Setting, startTour } from './tour.ts';
import { Visitor } from './Visitor.ts';

interface Selection {
  days?: string[] | undefined;
  scopes?: string[] | undefined;
  periods?: string[] | undefined;
  products: number;
  /** Ends the walk early. */
  signal: AbortSignal;
  /** Called after each step. */
  onProgress: (step: string) => void;
}

const { account, allAccounts, costCentre, organisation } = scopes;
const CLUSTERS = {
  'cluster c3f5a1d09e': 'shop-production',
  'cluster cb81f20c4a': 'warehouse',
};
const shop = account('acc-aws-shop');
/** Coupons, yuan, money paid in advance. */
const china = account('acc-ali-china');
/** Its bills come two days late. */
const late = account('acc-huawei-data', 2);
const larkfield = organisation('org-larkfield');

const SCOPES: Scope[] = [
  allAccounts,
  shop,
  account('acc-aws-staging'),
  china,
  account('acc-azure-office'),
  late,
  // Paid by credits, and below zero.
  account('acc-cloudflare-edge'),
  account('acc-baishan-films'),
  // Billed by the month.
  account('acc-linode-status'),
  account('acc-manual-colo'),
  larkfield,
  costCentre('org-larkfield', 'unit-commerce'),
  costCentre('org-larkfield', 'unit-web'),
  costCentre('org-larkfield', 'unit-logistics'),
  // With a part of another organisation.
  costCentre('org-larkfield', 'unit-corporate'),
  organisation('org-platforms'),
  ...Object.keys(CLUSTERS).map(name => scopes.cluster('acc-ali-china', name.replace('cluster ', ''))),
];

/** They stand for the others under circumstances that are alike for all. */
const MAIN = [allAccounts, shop, late, larkfield];

function commonPeriods(today: string): string[] {
  const quarter = Math.ceil(Number(today.slice(5, 7)) / 3);
  return [today.slice(0, 7), monthBefore(today.slice(0, 7)), `${today.slice(0, 4)}-Q${quarter}`, 'last-7d'];
}

function otherPeriods(today: string): string[] {
  const last = monthBefore(today.slice(0, 7));
  const year = today.slice(0, 4);
  return [
    // Two whole months by hand, the first of them locked.
    `${shiftMonth(today, -3)}~${monthEnd(shiftMonth(today, -2))}`,
    addDays(today, -2),
    'last-30d',
    weekKeyOf(today),
    // Days of two months, and a New Year.
    `${monthBefore(last)}-15~${last}-20`,
    `${Number(year) - 1}-12-10~${year}-01-09`,
    // Before the data, and to come.
    '2020-03',
    shiftMonth(today, 1).slice(0, 7),
    year,
  ];
}

const PAYMENT = { metric: 'payment', currency: 'USD' } as const;
const INVOICE = { metric: 'invoice', currency: 'EUR' } as const;

const across = (
  periods: readonly string[],
  list: readonly Scope[],
  rest: Omit<Subject, 'scope' | 'period'> = PAYMENT,
) => periods.flatMap(period => list.map((scope): Subject => ({ scope, period, ...rest })));

interface Plan extends Setting {
  subjects: readonly Subject[];
}

const CHRISTMAS = { today: '2026-12-24', timeZone: 'Europe/Berlin' };
/** What it is compared with lies in the year before. */
const NEW_YEAR = { today: '2027-01-02', timeZone: 'Europe/Berlin' };
const OCTOBER = { today: '2026-10-01', timeZone: 'America/Los_Angeles', billed: '2026-09-30' };

function plans(): Plan[] {
  const { today } = CHRISTMAS;
  const months = commonPeriods(today).slice(0, 2);
  const common = (setting: Setting, others: readonly string[] = []): Plan => ({
    ...setting,
    subjects: across([...commonPeriods(setting.today), ...others], MAIN),
  });
  return [
    {
      ...CHRISTMAS,
      subjects: [
        ...across(commonPeriods(today), SCOPES),
        ...across(months, [...MAIN, china], INVOICE),
        ...['vtag::Product', 'tag::team', 'region'].flatMap(groupBy => across(months, [shop], { ...PAYMENT, groupBy })),
        ...across(months, [scopes.taggedAccounts('Product')]),
        ...across(months, [shop], { ...PAYMENT, filter: { key: 'region', values: ['eu-central-1'] } }),
        ...across(otherPeriods(today), MAIN),
      ],
    },
    // What fails takes nothing else away.
    { ...CHRISTMAS, failing: `prov/account/${china.id}/balance`, subjects: across(months, [china]) },
    // A quarter's first, without a bill yet, and its fifth; a year's last. Some accounts still lack the last bills of the
    // quarter before.
    common(OCTOBER, ['2026-Q3', 'last-30d']),
    common({ today: '2026-10-05', timeZone: 'Asia/Shanghai' }),
    common({ today: '2026-12-31', timeZone: 'Pacific/Auckland' }, ['last-30d']),
    common(NEW_YEAR, ['2026-Q4', '2026-W53', '2026', 'last-30d']),
  ];
}

type Step = [name: string, visit: (visitor: Visitor) => Promise<void>];

/** Views that show several scopes of the current month. */
function sharedViews(today: string): Step[] {
  const now = (scope: Scope): Subject => ({ scope, period: today.slice(0, 7), ...PAYMENT });
  const opened = (scope: Scope): Subject => ({ ...now(scope), period: defaultPeriodKey(today) });
  const clusters = SCOPES.filter(({ kind }) => kind === 'cluster').map(now);
  const panels = {
    'Cost per cost center': opened(larkfield),
    'Share of each cost center': opened(larkfield),
    'All accounts': opened(allAccounts),
    'Larkfield Shop · Account total': opened(shop),
  };
  return [
    ['clusters', visitor => visitor.clusters(clusters, CLUSTERS)],
    ['home', visitor => visitor.home(now(allAccounts))],
    ['dashboard', visitor => visitor.dashboard('dash-review', panels)],
  ];
}

const isChosen = (text: string, parts: string[] | undefined) => !parts || parts.some(part => text.includes(part));

/** Visits what was selected, with several products at a time. */
export async function walkThrough(findings: Findings, selection: Selection): Promise<void> {
  const { signal, onProgress, products, days, periods } = selection;
  for (const { subjects, ...setting } of plans()) {
    const { today, failing } = setting;
    if (signal.aborted || !isChosen(today, days)) continue;
    const chosen = subjects.filter(
      ({ scope, period }) => isChosen(scope.id, selection.scopes) && isChosen(period, periods),
    );
    const steps = chosen.map((subject): Step => [scopes.nameOf(subject), visitor => visitor.visit(subject)]);
    if (!failing && (selection.scopes || !periods)) {
      steps.push(...sharedViews(today).filter(([name]) => isChosen(name, selection.scopes)));
    }
    const work = async () => {
      await using tour = await startTour(setting);
      await using tools = await startDataTools(tour, setting);
      const visitor = new Visitor(tour, tools, findings, setting);
      for (let step = steps.shift(); step && !signal.aborted; step = steps.shift()) {
        const [name, visit] = step;
        await visit(visitor);
        onProgress(`${today}, ${name}`);
      }
    };
    // Also after a failure the other products end before this program does.
    const ended = await Promise.allSettled(Array.from({ length: Math.min(products, steps.length) }, work));
    const failure = ended.find(each => each.status === 'rejected');
    if (failure) throw new Error(`The walk on ${today} broke off`, { cause: failure.reason });
  }
}
