import { type Turn, WARNING_MARK } from '../chat/turns.ts';

const SEPARATOR = `\n\n${WARNING_MARK}`;

/**
 * An answer without the error that ended it, which stands last in its text, behind a warning sign. Models write such signs
 * as well.
 */
export function splitAssistantError({ text, error }: Pick<Turn, 'text' | 'error'>): {
  answer: string;
  systemError?: string;
} {
  if (!error) return { answer: text };
  const at = text.lastIndexOf(SEPARATOR);
  if (at >= 0) return { answer: text.slice(0, at), systemError: text.slice(at + SEPARATOR.length).trim() };
  if (text.startsWith(WARNING_MARK)) return { answer: '', systemError: text.slice(WARNING_MARK.length).trim() };
  return { answer: text };
}
