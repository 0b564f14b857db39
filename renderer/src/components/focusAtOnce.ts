/** What the Tab key reaches. */
export const FOCUSABLE = ':is(button, input, textarea, a[href], [tabindex="0"]):not(:disabled, [tabindex="-1"])';

/** A ref for the field in which the user goes on, where something opens for it. */
export const focusAtOnce = (element: HTMLElement | null) => element?.focus();
