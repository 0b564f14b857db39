import { parsePeriod, today } from '#common/period.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import type { ReferenceReport } from '#page/app/context/agent/prompts.ts';
import { splitInjectedPrompt } from '#page/app/context/agent/splitInjectedPrompt.ts';

const HEADER =
  '[Scope] Default for this question unless it names other accounts or periods — then follow the question.';
const QUESTION = '\n\n[Question]\n';

function accountsOf({ kind, id, name, provider }: HomeScope): string {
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
  return `${start} ~ ${end}${end >= today() ? ' (still running, partial)' : ''}`;
}

/** A question with what it is about by default. The agent reads this in English, whatever the user speaks. */
export function scopedPrompt(scope: HomeScope, report: ReferenceReport | null | undefined, question: string): string {
  const lines = [HEADER, `- Accounts: ${accountsOf(scope)}`, `- Period: ${periodOf(scope)}`];
  if (report) lines.push('', `[Report the user is asking about: ${report.title}]`, report.markdown);
  return lines.join('\n') + QUESTION + question;
}

interface SentPrompt {
  label: string;
  context?: string;
}

/** Stands between the texts of attached files and the question. */
const RULE = '\n\n---\n\n';

/** A question that texts stand in front of: they are shown, what was sent about the view isn't. */
function splitBehindFiles(text: string): SentPrompt {
  for (let at = text.indexOf(RULE); at >= 0; at = text.indexOf(RULE, at + 1)) {
    const question = at + RULE.length;
    const { label, context } = splitSentPrompt(text.slice(question));
    if (context !== undefined) return { label: text.slice(0, question) + label, context };
  }
  return { label: text };
}

/** A sent prompt as the chat shows it, whichever view it was asked beside: the question, and what to fold away. */
export function splitSentPrompt(text: string): SentPrompt {
  if (text.startsWith('[Attached file: ')) return splitBehindFiles(text);
  if (!text.startsWith(HEADER)) return splitInjectedPrompt(text);
  const at = text.indexOf(QUESTION);
  return at < 0
    ? { label: '', context: text }
    : { label: text.slice(at + QUESTION.length), context: text.slice(0, at) };
}
