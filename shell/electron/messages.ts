// What travels between the preload script and the shell.

export const REQUEST = 'tesvo:request';
export const MESSAGE = 'tesvo:message';
export const PUSH = 'tesvo:push';
/** Asked once, before the page's code runs. */
export const DESCRIPTION = 'tesvo:description';

/** The platform puts words of its own around a thrown error, so a failure travels as a value. */
export type Answer = { value: unknown } | { error: string };
