import { read, utils } from '@e965/xlsx';
import type { Metric } from '#common/billRecords.ts';

/** What a view hands on says the same as the view: as a file, to the agent. */

type Totals = { currency: string } & Partial<Record<Metric, number>>;

/** The last line of a bill that was downloaded; a month without a bill has none, or a dash for each amount. */
export function totalsOfFile(file: Buffer): Totals {
  const { SheetNames, Sheets } = read(file);
  const lines = utils.sheet_to_json<(string | number)[]>(Sheets[SheetNames[0]!]!, { header: 1 });
  const [heads = []] = lines;
  // A service may be called so, too.
  const total = lines.findLast(([first]) => first === 'Total');
  const under = (name: string) => total?.[heads.findIndex(head => `${head}`.startsWith(`${name} (`))];
  const [payment, invoice] = [under('Payment'), under('Invoice')];
  return {
    currency: /\((\w+)\)$/.exec(`${heads.at(-1)}`)?.[1] ?? '',
    ...(total && payment !== '—' && { payment: Number(payment), invoice: Number(invoice) }),
  };
}

/** Briefs of one account and of several name their amounts differently. */
interface Evidence {
  basis: { metric: string; comparison?: string; previousSpan?: unknown };
  totals: {
    curr?: number;
    current?: number | null;
    prev?: number;
    previous?: number | null;
  };
}

/** The figures that come with the question for an analysis: of several accounts always what was paid. */
export function evidenceOf(question: string) {
  const { basis, totals } = JSON.parse(question.split('\n').find(line => line.startsWith('{'))!) as Evidence;
  return {
    metric: basis.metric === 'invoice' ? 'invoice' : 'payment',
    total: totals.curr ?? totals.current ?? undefined,
    previous: basis.previousSpan === null ? undefined : (totals.prev ?? totals.previous ?? undefined),
    isWhole: basis.comparison === 'per-bucket',
  } as const;
}
