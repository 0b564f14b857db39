import { i18n } from '#page/config/i18n.ts';

const label = (key: string, values?: Record<string, string>) => i18n.t(`agent:prompt.${key}`, { ...values });

// Stored conversations keep the language in which they were asked. In any of them a view's first fact ends in its code,
// and the marks are lines of their own.
const VIEW = /^\[[^\]\n]+\]\n- [^\n]*[(（][APD]BILL[)）]\n/;
const QUESTION = /\n\n(\[[^\]\n]+\])\n/;
const LANGUAGE = /\n\n[^\n]{1,60}$/;
/** The page asks for an analysis itself. */
const EVIDENCE = '\n\n[Brief evidence pack';

// Besides the interface's own these two are known.
const headers = () => ['[当前视图]', '[Current view]', label('viewHeader')];
const questions = () => ['[我的问题]', '[My question]', label('question')];
/** The last line of what is sent with a view. */
const answerLanguages = () => ['用中文回答。', 'Answer in English.', label('answerLanguage')];
const FOCUSES = ['[聚焦项]', '[Focused item]'];
const NAMES = [/^-[ \t]*名称[:：](.*)$/m, /^-[ \t]*Name:(.*)$/m];

/** A sent prompt as the chat shows it: what the user asked, if anything, and the view around it to fold away. */
export function splitInjectedPrompt(text: string): { label: string; question?: string; context?: string } {
  const isForeign = !headers().some(header => text.startsWith(header));
  if (isForeign && !VIEW.test(text)) return { label: text };

  const marker = isForeign ? QUESTION.exec(text)?.[1] : questions().find(known => text.includes(`\n${known}`));
  if (marker && !text.includes(EVIDENCE)) {
    const at = text.indexOf(`\n${marker}`) + 1;
    const rest = text.slice(at + marker.length);
    const language = isForeign
      ? LANGUAGE.exec(rest)?.[0]
      : answerLanguages().find(line => rest.endsWith(`\n\n${line}`));
    // A pasted table may begin with an empty cell.
    const question = rest
      .slice(0, rest.length - (language?.length ?? 0))
      .replace(/^\s*\n/, '')
      .trimEnd();
    return { label: question || label('labelAsk'), question, context: text.slice(0, at).trim() };
  }

  const focus = FOCUSES.find(marker => text.includes(marker));
  if (!focus) return { label: label('labelSummarizeView'), context: text };
  const item = text.slice(text.indexOf(focus));
  const name = NAMES.map(pattern => pattern.exec(item)?.[1]?.trim()).find(Boolean);
  return { label: name ? label('labelSummarizeItem', { name }) : label('labelSummarizeThis'), context: text };
}

/** Asked anew, it is answered in the language that the interface has by now. */
export const inPresentLanguage = (text: string): string =>
  VIEW.test(text) ? text.replace(LANGUAGE, () => `\n\n${label('answerLanguage')}`) : text;
