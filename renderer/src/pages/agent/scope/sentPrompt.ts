import { splitInjectedPrompt } from '#page/app/context/agent/splitInjectedPrompt.ts';
import { ATTACHED, RULE } from '../attachments/attachment.ts';
import { QUESTION, SCOPE } from './scopedPrompt.ts';

export interface SentPrompt {
  /** What the chat shows of it. */
  label: string;
  /** What the agent was told of the view. */
  context?: string;
  /** Names of the text files that were sent in front of it. */
  texts: string[];
}

/** A sent prompt as the chat shows it, whichever view it was asked beside. */
export function splitSentPrompt(text: string): SentPrompt {
  const at = text.startsWith(ATTACHED) ? endOfTexts(text) : 0;
  const names = text.slice(0, at).matchAll(/(?:^|\n\n)\[Attached file: ([^\n]*)\]\n/g);
  return { ...splitQuestion(text.slice(at)), texts: Array.from(names, ([, name = '']) => name) };
}

/** Texts may hold rules too: what the page adds to a question tells where that begins. */
function endOfTexts(text: string): number {
  let end = text.length;
  for (let at = text.indexOf(RULE); at >= 0; at = text.indexOf(RULE, at + 1)) {
    end = at + RULE.length;
    const rest = text.slice(end);
    if (rest.startsWith(SCOPE) || splitInjectedPrompt(rest).context !== undefined) break;
  }
  return end;
}

/** The scope stands above the input, where it was chosen: it is no view to look at again. */
function splitQuestion(text: string): Omit<SentPrompt, 'texts'> {
  if (!text.startsWith(SCOPE)) return splitInjectedPrompt(text);
  const at = text.indexOf(QUESTION);
  return { label: at < 0 ? '' : text.slice(at + QUESTION.length) };
}
