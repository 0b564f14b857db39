/*
 * Puts a default scope, and a report if there is one, in front of a question as plain text. The
 * parts have a fixed order: the `SCOPE` line first, `QUESTION` last before the user's words. The
 * chat relies on both to find the question again.
 */
import { parsePeriod, today } from '#common/period.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { oneLine, type ReferenceReport } from '#page/app/context/agent/prompts.ts';

/**
 * Doubles as the mark by which `splitSentPrompt` recognises a scoped prompt. Prompts sent with
 * another wording would no longer be split.
 */
export const SCOPE =
  '[Scope] Default for this question unless it names other accounts or periods — then follow the question.';
export const QUESTION = '\n\n[Question]\n';

function accountsOf({ kind, id, name: given = '', provider }: HomeScope): string {
  // Each fact takes one line of the prompt, so a name mustn't bring line breaks.
  const name = oneLine(given);
  switch (kind) {
    case 'all':
      return 'all cloud accounts (cross-account, reporting currency)';
    case 'account': {
      const identity = provider ? `${id}, ${provider}` : id;
      return `cloud account "${name}" (id ${identity}) — query it with type=account and this id`;
    }
    case 'domain':
      return `cost center "${name}" (id ${id}; a domain or one of its units — resolve with qan_domains / qan_units)`;
  }
}

function periodOf({ period }: HomeScope): string {
  if (!period) return 'not fixed — infer from the question, default to the latest complete month';
  const { start, end } = parsePeriod(period);
  // Compares dates as text, which works for year-month-day: '2026-12-31' >= '2026-12-23'. The last
  // day itself still counts as running.
  return `${start} ~ ${end}${end >= today() ? ' (still running, partial)' : ''}`;
}

/** A question with what it is about by default. The agent reads this in English, whatever the user speaks. */
export function scopedPrompt(scope: HomeScope, report: ReferenceReport | null | undefined, question: string): string {
  const lines = [SCOPE, `- Accounts: ${accountsOf(scope)}`, `- Period: ${periodOf(scope)}`];
  if (report) lines.push('', `[Report the user is asking about: ${oneLine(report.title)}]`, report.markdown);
  return lines.join('\n') + QUESTION + question;
}
