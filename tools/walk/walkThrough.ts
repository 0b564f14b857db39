import { addDays, monthBefore, monthEnd, shiftMonth, weekKeyOf } from '#common/period.ts';
import type { Findings } from './Findings.ts';
import { startTour } from './tour.ts';
import {
  account,
  allAccounts,
  costCentre,
  organisation,
  previousSpan,
  type Scope,
  type Subject,
  Visitor,
} from './views.ts';

interface Selection {
  days?: string[] | undefined;
  scopes?: string[] | undefined;
  periods?: string[] | undefined;
  products: number;
  /** Ends the walk early. */
  signal: AbortSignal;
  /** Called after each subject. */
  onProgress: () => void;
}

/** The clock: a common day, a quarter's first, and its fifth, and a year's last. */
const DAYS = ['2026-12-24', '2026-10-01', '2026-10-05', '2026-12-31'];

const SCOPES: Scope[] = [
  allAccounts,
  account('acc-aws-shop'),
  account('acc-aws-staging'),
  // Coupons, yuan.
  account('acc-ali-china'),
  account('acc-azure-office'),
  account('acc-gcp-data'),
  // Two days behind.
  account('acc-huawei-data'),
  account('acc-openai-assist'),
  // Billed by the month.
  account('acc-linode-status'),
  account('acc-manual-colo'),
  organisation('org-larkfield'),
  costCentre('org-larkfield', 'unit-commerce'),
  costCentre('org-larkfield', 'unit-web'),
  costCentre('org-larkfield', 'unit-corporate'),
  organisation('org-platforms'),
];

function periodsOn(today: string): string[] {
  const month = today.slice(0, 7);
  const last = monthBefore(month);
  const year = today.slice(0, 4);
  return [
    month,
    last,
    `${year}-Q${Math.ceil(Number(today.slice(5, 7)) / 3)}`,
    year,
    // Two whole months by hand, then days of two months, and a New Year.
    `${shiftMonth(today, -3)}~${monthEnd(shiftMonth(today, -2))}`,
    `${shiftMonth(today, -2).slice(0, 7)}-15~${last}-20`,
    `${Number(year) - 1}-12-10~${year}-01-09`,
    'last-7d',
    'last-30d',
    weekKeyOf(today),
    addDays(today, -2),
    '2020-03',
    shiftMonth(today, 1).slice(0, 7),
  ];
}

const isChosen = (text: string, parts: string[] | undefined) => !parts || parts.some(part => text.includes(part));

/** Visits what was selected, with several products at a time. */
export async function walkThrough(findings: Findings, selection: Selection): Promise<void> {
  const { signal, onProgress } = selection;
  for (const today of selection.days ?? DAYS) {
    const scopes = SCOPES.filter(({ id }) => isChosen(id, selection.scopes));
    const subjects = periodsOn(today)
      .filter(period => isChosen(period, selection.periods))
      .flatMap(period => scopes.map((scope): Subject => ({ scope, period, metric: 'payment', currency: 'USD' })));
    const work = async () => {
      await using tour = await startTour(today);
      const visitor = new Visitor(tour, findings, today);
      for (let subject = subjects.shift(); subject && !signal.aborted; subject = subjects.shift()) {
        await visitor.explorer(subject, [0]);
        await visitor.overview(subject);
        await visitor.total({ ...subject, period: previousSpan(subject.period, today) });
        onProgress();
      }
    };
    await Promise.all(Array.from({ length: selection.products }, work));
  }
}
