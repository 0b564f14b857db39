import type { Metric } from '#common/billRecords.ts';
import { addDays, monthBefore, monthEnd, shiftMonth, weekKeyOf } from '#common/period.ts';
import type { Findings } from './Findings.ts';
import { addOddData } from './oddData.ts';
import { account, allAccounts, cluster, costCentre, organisation, previousSpan, type Subject } from './subjects.ts';
import { type Clock, startTour } from './tour.ts';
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

/** A common day, a quarter's first without a bill, its fifth, and a year's last. */
const CLOCKS: Clock[] = [
  { today: '2026-12-24', timeZone: 'Europe/Berlin' },
  { today: '2026-10-01', timeZone: 'America/Los_Angeles', billed: '2026-09-30' },
  { today: '2026-10-05', timeZone: 'Asia/Shanghai' },
  { today: '2026-12-31', timeZone: 'Pacific/Auckland' },
];

const CLUSTERS = {
  'cluster c3f5a1d09e': 'shop-production',
  'cluster cb81f20c4a': 'warehouse',
};

const SCOPES = [
  allAccounts,
  account('acc-aws-shop'),
  account('acc-aws-staging'),
  // Coupons, yuan.
  account('acc-ali-china'),
  account('acc-azure-office'),
  // Two days behind.
  account('acc-huawei-data'),
  // Paid by credits, and below zero.
  account('acc-cloudflare-edge'),
  account('acc-baishan-films'),
  // Billed by the month.
  account('acc-linode-status'),
  account('acc-manual-colo'),
  organisation('org-larkfield'),
  costCentre('org-larkfield', 'unit-commerce'),
  costCentre('org-larkfield', 'unit-web'),
  costCentre('org-larkfield', 'unit-logistics'),
  costCentre('org-larkfield', 'unit-corporate'),
  organisation('org-platforms'),
  ...Object.keys(CLUSTERS).map(name => cluster('acc-ali-china', name.replace('cluster ', ''))),
];

function periodsOn(today: string): string[] {
  const month = today.slice(0, 7);
  const last = monthBefore(month);
  const year = today.slice(0, 4);
  return [
    month,
    last,
    `${year}-Q${Math.ceil(Number(today.slice(5, 7)) / 3)}`,
    // Two whole months by hand, the first of them locked.
    `${shiftMonth(today, -3)}~${monthEnd(shiftMonth(today, -2))}`,
    year,
    'last-7d',
    'last-30d',
    weekKeyOf(today),
    addDays(today, -2),
    // Days of two months, and a New Year.
    `${shiftMonth(today, -2).slice(0, 7)}-15~${last}-20`,
    `${Number(year) - 1}-12-10~${year}-01-09`,
    '2020-03',
    shiftMonth(today, 1).slice(0, 7),
  ];
}

const isChosen = (text: string, parts: string[] | undefined) => !parts || parts.some(part => text.includes(part));

type Step = [name: string, visit: (visitor: Visitor) => Promise<void>];

function stepsOn(today: string, { scopes, periods }: Selection): Step[] {
  const month = today.slice(0, 7);
  const costs = { metric: 'payment' as Metric, currency: 'USD' };
  const chosen = SCOPES.filter(({ id }) => isChosen(id, scopes));
  const subjects = periodsOn(today)
    .filter(period => isChosen(period, periods))
    .flatMap(period => chosen.map((scope): Subject => ({ scope, period, ...costs })));
  const clusters = subjects.filter(({ scope, period }) => scope.kind === 'cluster' && period.length === 7);
  const now = (scope: Subject['scope']): Subject => ({ scope, period: month, ...costs });
  return [
    ...subjects.map((subject): Step => [
      `${subject.scope.id}, ${subject.period}`,
      async visitor => {
        await visitor.explorer(subject, [0]);
        if (subject.scope.kind !== 'cluster') await visitor.overview(subject);
        await visitor.figures({ ...subject, period: previousSpan(subject.period, today) });
        await visitor.notice(subject);
      },
    ]),
    ...Map.groupBy(clusters, ({ period }) => period)
      .values()
      .map((list): Step => ['clusters', visitor => visitor.clusters(list, CLUSTERS)]),
    ...(scopes || periods
      ? []
      : [
          ['home', visitor => visitor.home(now(allAccounts))] satisfies Step,
          [
            'dashboard',
            visitor =>
              visitor.dashboard('dash-review', {
                'Cost per cost center': now(organisation('org-larkfield')),
                'Share of each cost center': now(organisation('org-larkfield')),
                'All accounts': now(allAccounts),
                'Larkfield Shop · Account total': now(account('acc-aws-shop')),
              }),
          ] satisfies Step,
        ]),
  ];
}

/** Visits what was selected, with several products at a time. */
export async function walkThrough(findings: Findings, selection: Selection): Promise<void> {
  const { signal, onProgress, products, days } = selection;
  for (const clock of CLOCKS.filter(({ today }) => isChosen(today, days))) {
    const { today } = clock;
    const steps = stepsOn(today, selection);
    const work = async () => {
      await using tour = await startTour(clock);
      await addOddData(tour, clock.billed ?? today);
      const visitor = new Visitor(tour, findings, today);
      for (let step = steps.shift(); step && !signal.aborted; step = steps.shift()) {
        const [name, visit] = step;
        await visit(visitor);
        onProgress(`${today}, ${name}`);
      }
    };
    await Promise.all(Array.from({ length: Math.min(products, steps.length) }, work));
  }
}
