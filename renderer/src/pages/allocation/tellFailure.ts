import { errorMessage } from '#page/api/errorMessage.ts';

/** What a toast says of a failed write: the engine's own words. */
export const tellFailure = (error: unknown) => errorMessage(error) || String(error);
