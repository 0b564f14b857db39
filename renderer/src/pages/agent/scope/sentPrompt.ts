import type { PeriodKey } from '#common/period.ts';
import { splitInjectedPrompt } from '#page/app/context/agent/splitInjectedPrompt.ts';
import { ATTACHED, RULE } from '../attachments/attachment.ts';
import { QUESTION, SCOPE } from './scopedPrompt.ts';

/** What a question was about, as far as its prompt tells. */
export interface PromptAbout {
  /** None: all accounts. */
  who?: string;
  period?: PeriodKey;
}

export interface SentPrompt {
  /** What the chat shows of it. */
  label: string;
  /** As the user typed it; none where the page put the question itself. */
  question?: string;
  about?: PromptAbout;
  /** What the agent was told of the view, worth folding away. */
  context?: string;
  /** Names of the text files that were sent in front of it. */
  texts: string[];
  /** These texts as they were sent. */
  preamble: string;
}

/** A sent prompt as the chat shows it, whichever view it was asked beside. */
export function splitSentPrompt(text: string): SentPrompt {
  const at = text.startsWith(ATTACHED) ? endOfTexts(text) : 0;
  const preamble = text.slice(0, at);
  return { ...splitQuestion(text.slice(at)), texts: textsIn(preamble), preamble };
}

/** Texts may hold rules too: what the page adds to a question tells where that begins. */
function endOfTexts(text: string): number {
  let end = text.length;
  for (let at = text.indexOf(RULE); at >= 0; at = text.indexOf(RULE, at + 1)) {
    end = at + RULE.length;
    if (splitQuestion(text.slice(end)).about) break;
  }
  return end;
}

const textsIn = (preamble: string): string[] =>
  Array.from(preamble.matchAll(/(?:^|\n\n)\[Attached file: ([^\n]*)\]\n/g), ([, name = '']) => name);

function splitQuestion(text: string): Pick<SentPrompt, 'label' | 'question' | 'about' | 'context'> {
  if (!text.startsWith(SCOPE)) {
    const { label, question, context } = splitInjectedPrompt(text);
    return context === undefined ? { label, question: label } : { label, question, context, about: viewIn(context) };
  }
  const at = text.indexOf(QUESTION);
  const question = at < 0 ? '' : text.slice(at + QUESTION.length);
  return { label: question, question, about: scopeIn(at < 0 ? text : text.slice(0, at)) };
}

function scopeIn(header: string): PromptAbout {
  const [, account, accountId] = /^- Accounts: cloud account "(.*)" \(id ([^,)]+)/m.exec(header) ?? [];
  const [, centre] = /^- Accounts: cost center "(.*)" \(id /m.exec(header) ?? [];
  const [, start, end] = /^- Period: (\S+) ~ (\S+)/m.exec(header) ?? [];
  return {
    who: account === undefined ? centre : `${account} (${accountId})`,
    period: start && `${start}~${end}`,
  };
}

/** Its facts are in the language of the question, the view's name first. */
function viewIn(context: string): PromptAbout {
  const facts = [...context.matchAll(/^- [^:：\n]*[:：] ?(.*)$/gm)].map(([, value = '']) => value);
  const [view = '', scope] = facts;
  const period = facts.slice(2).find(value => /^(?:\d{4}\b|last-\d+d)/.test(value));
  // Of all accounts the AI usage may be that of one, which has its id behind it.
  const isOfAll = view.includes('PBILL') && !scope?.endsWith(')');
  return {
    who: isOfAll ? undefined : view.includes('DBILL') ? scope?.replace(/ \([^()]*\)$/, '') : scope,
    period: period?.split(' · ')[0]!.replaceAll(' ', ''),
  };
}
