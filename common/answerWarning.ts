/** Begins the last paragraphs of an answer whose model lacked what it was asked about. */
export const WRITTEN_WITHOUT = '⚠️ This answer was written without ';

const CUT_OFF = '⚠️ This answer is cut off: ';

/** Ends an answer that isn't whole: half a list, or half an amount, reads like a whole one. */
export const cutOff = (reason: string): string => `${CUT_OFF}${reason}.`;

/** Users read it in their own language. */
export const STOPPED = cutOff('it was stopped');

const WARNING = new RegExp(`\n\n(?:${WRITTEN_WITHOUT}|${CUT_OFF})`);

/** Where the warnings behind an answer begin; -1 without any. */
export const warningsAt = (answer: string): number => answer.search(WARNING);
