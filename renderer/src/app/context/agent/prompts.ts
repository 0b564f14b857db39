import { i18n } from '#page/config/i18n.ts';
import type { ViewContext } from './ViewContext.ts';

/** Accounts named one by one; the others are counted. */
const ACCOUNTS_NAMED = 10;

const tp = (key: string, values?: Record<string, string>) => i18n.t(`agent:prompt.${key}`, { ...values });

/** A name with line breaks could pass for further facts, or for the user's question. */
export const oneLine = (name: string): string => name.replaceAll(/\s+/g, ' ').trim();

const withId = (name: string, id: string | undefined) => (id ? `${name} (${id})` : name);

/** What the user looks at, in front of what they ask. */
export function buildViewHeader(context: ViewContext): string {
  const { browser, accounts = [], period, view, filters = [], ruleset } = context;
  const named = accounts.slice(0, ACCOUNTS_NAMED).map(({ id, name }) => withId(name, id));
  const others = accounts.length - named.length;
  const facts: [key: string, value: string | undefined][] = [
    ['scope', withId(context.scope, context.scopeId)],
    ['cloud', context.provider],
    ['accounts', named.join('; ') + (others ? ` … +${others}` : '')],
    ['period', period && view ? `${period} · ${view}` : period],
    ['groupBy', context.groupBy],
    ['filters', filters.join('; ')],
    ['ruleset', ruleset && withId(ruleset, context.rulesetId)],
    ['currency', context.currency],
  ];
  return [
    tp('viewHeader'),
    tp('browserLine', { label: tp(`browser.${browser}`), code: browser }),
    ...facts.flatMap(([key, value]) => (value ? [tp(key, { value: oneLine(value) })] : [])),
  ].join('\n');
}

export function withLanguage(text: string): string {
  return `${text}\n\n${tp('answerLanguage')}`;
}

export interface ReferenceReport {
  title: string;
  markdown: string;
}

/** A question with the view, and the report, that it is about. */
export function buildScopedPrompt(
  context: ViewContext | null | undefined,
  report: ReferenceReport | null | undefined,
  question: string,
): string {
  const lines = [context ? buildViewHeader(context) : tp('viewHeader')];
  if (report) lines.push('', tp('reportContext', { title: oneLine(report.title) }), report.markdown);
  lines.push('', tp('question'), question);
  return withLanguage(lines.join('\n'));
}
