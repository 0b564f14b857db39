import { buildViewHeader, withLanguage } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';

interface Entry {
  /** Entries of one key add up, under the name of the first. */
  key: string;
  name: string;
  amount: number;
}

const TOP = 5;

export function topFive(entries: readonly Entry[]): { name: string; amount: number }[] {
  const sums = new Map<string, { name: string; amount: number }>();
  for (const { key, name, amount } of entries) {
    const known = sums.get(key);
    if (known) known.amount += amount;
    else sums.set(key, { name, amount });
  }
  return [...sums.values()].toSorted((one, other) => other.amount - one.amount).slice(0, TOP);
}

interface AnalysisPrompt {
  /** Where the evidence comes from. */
  snapshot: string;
  /** The order of its fields is part of the prompt. */
  evidence: object;
  /** How the findings are worded, and what they must not claim. */
  findings: string;
  caution: string;
}

/** Asks the agent to analyse a brief from the evidence that comes along. */
export function analysisPrompt(
  context: ViewContext,
  { snapshot, evidence, findings, caution }: AnalysisPrompt,
): string {
  const text = [
    buildViewHeader(context),
    '',
    `[Brief evidence pack — computed from the current ${snapshot} snapshot]`,
    JSON.stringify(evidence),
    '',
    '[Brief analysis task]',
    'Analyze this evidence first. Do not search for tools by default. Make at most two focused read-only queries, only if a missing fact would materially change the conclusion; otherwise name the gap and offer a follow-up investigation.',
    `Write a decision brief of about 400–600 Chinese characters, or the equivalent in the requested language: a one-sentence verdict, then up to three ranked findings ${findings} and their basis of comparison, ending with the most valuable next check. Clearly separate observed facts from possible causes. ${caution} Do not merely repeat the Top 5 rankings.`,
  ].join('\n');
  return withLanguage(text);
}
