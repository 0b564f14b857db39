import { splitSentPrompt } from '../scope/sentPrompt.ts';

/**
 * A conversation goes by its first question until it has a title of its own. What was sent around the question isn't
 * shown; of a long one nothing else may be left.
 */
export function shownTitle(title: string): string {
  const { label, texts } = splitSentPrompt(title);
  return label || (texts[0] ?? '');
}
