import { splitSentPrompt } from '../scope/scopedPrompt.ts';

/**
 * A conversation goes by its first question until it has a title of its own. What was sent around the question isn't
 * shown; of a long one nothing else may be left.
 */
export const shownTitle = (title: string) => splitSentPrompt(title).label;
