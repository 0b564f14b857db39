import { i18n } from '#page/config/i18n.ts';

const label = (key: string, values?: Record<string, string>) => i18n.t(`agent:prompt.${key}`, { ...values });

// Stored conversations keep the language in which they were asked. Besides the interface's own these two are known.
const headers = () => ['[当前视图]', '[Current view]', label('viewHeader')];
const questions = () => ['[我的问题]', '[My question]', label('question')];
/** The last line of what is sent with a view. */
const answerLanguages = () => ['用中文回答。', 'Answer in English.', label('answerLanguage')];
const FOCUSES = ['[聚焦项]', '[Focused item]'];
const NAMES = [/^-[ \t]*名称[:：](.*)$/m, /^-[ \t]*Name:(.*)$/m];

/** A sent prompt as the chat shows it: what the user asked, and the view around it to fold away. */
export function splitInjectedPrompt(text: string): { label: string; context?: string } {
  if (!headers().some(header => text.startsWith(header))) return { label: text };

  // An account's name may hold such a mark, too, but no line of its own.
  const question = questions().find(marker => text.includes(`\n${marker}`));
  if (question) {
    const at = text.indexOf(`\n${question}`);
    const rest = text.slice(at + 1 + question.length);
    const language = answerLanguages().find(line => rest.endsWith(`\n\n${line}`)) ?? '';
    // A pasted table may begin with an empty cell.
    const asked = rest
      .slice(0, rest.length - language.length)
      .replace(/^\s*\n/, '')
      .trimEnd();
    return { label: asked || label('labelAsk'), context: text.slice(0, at).trim() };
  }

  const focus = FOCUSES.find(marker => text.includes(marker));
  if (!focus) return { label: label('labelSummarizeView'), context: text };
  const item = text.slice(text.indexOf(focus));
  const name = NAMES.map(pattern => pattern.exec(item)?.[1]?.trim()).find(Boolean);
  return { label: name ? label('labelSummarizeItem', { name }) : label('labelSummarizeThis'), context: text };
}
