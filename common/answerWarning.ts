/** Begins the last paragraphs of an answer whose model lacked what it was asked about. */
export const WRITTEN_WITHOUT = '⚠️ This answer was written without ';
