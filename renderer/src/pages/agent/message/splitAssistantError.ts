import { type Turn, WARNING_MARK } from '../chat/turns.ts';

const SEPARATOR = `\n\n${WARNING_MARK}`;

/** An answer without the error that ended it, which stands in its text behind a warning sign. */
export function splitAssistantError({ text, error }: Pick<Turn, 'text' | 'error'>): {
  answer: string;
  systemError?: string;
} {
  if (!error) return { answer: text };
  if (text.startsWith(WARNING_MARK)) return { answer: '', systemError: text.slice(WARNING_MARK.length).trim() };
  const at = text.indexOf(SEPARATOR);
  if (at < 0) return { answer: text };
  return { answer: text.slice(0, at), systemError: text.slice(at + SEPARATOR.length).trim() };
}
