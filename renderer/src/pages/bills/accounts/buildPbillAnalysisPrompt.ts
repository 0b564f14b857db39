import type { PBill } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { buildViewHeader, withLanguage } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';

const TASK = [
  'Analyze this evidence first. Do not search for tools by default. Make at most two focused read-only queries, only if a missing fact would materially change the conclusion; otherwise name the gap and offer a follow-up investigation.',
  'Write a decision brief of about 400–600 Chinese characters, or the equivalent in the requested language: a one-sentence verdict, then up to three ranked findings with specific amounts and their basis of comparison, ending with the most valuable next check. Clearly separate observed facts from possible causes. Do not claim a price change, an anomaly or a purchase from these aggregate totals alone. Do not merely repeat the Top 5 rankings.',
];
const TOP = 5;

function ranked(amounts: Iterable<readonly [name: string, amount: number]>) {
  const sums = new Map<string, number>();
  for (const [name, amount] of amounts) sums.set(name, (sums.get(name) ?? 0) + amount);
  return [...sums]
    .map(([name, amount]) => ({ name, amount }))
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, TOP);
}

/** What the agent is asked when a user wants the brief of all accounts analysed: the evidence comes along. */
export function buildPbillAnalysisPrompt(context: ViewContext, bill: PBill, range = false): string {
  const accounts = bill.vIzoze ?? [];
  const sum = (part: 'onDemand' | 'subscription') =>
    accounts.reduce((all, { payment }) => all + (payment.curr?.[part] ?? 0), 0);
  // The order of the fields is part of the prompt.
  const evidence = {
    basis: {
      metric: 'payment',
      period: context.period,
      granularity: bill.granularity,
      currency: bill.currency,
      accountCount: accounts.length,
      limits: 'The lists topAccounts and topServices hold at most 5 entries each.',
    },
    totals: {
      current: bill.payment.curr.total,
      previous: range ? null : bill.payment.prev.total,
      onDemand: sum('onDemand'),
      subscription: sum('subscription'),
    },
    // By account, not by name: two accounts of one name are two.
    topAccounts: accounts
      .map(({ id, name, payment }) => ({ name: name || id, amount: payment.curr.total }))
      .toSorted((one, other) => other.amount - one.amount)
      .slice(0, TOP),
    topServices: ranked(
      accounts.flatMap(({ groups }) =>
        (groups ?? []).map(({ groupKey, payment }) => [groupKeyLabel(groupKey), payment.curr.total] as const),
      ),
    ),
  };
  const text = [
    buildViewHeader(context),
    '',
    '[Brief evidence pack — computed from the current PBILL snapshot]',
    JSON.stringify(evidence),
    '',
    '[Brief analysis task]',
    ...TASK,
  ].join('\n');
  return withLanguage(text);
}
