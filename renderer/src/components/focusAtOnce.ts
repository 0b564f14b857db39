/** A ref for the field in which the user goes on, where something opens for it. */
export const focusAtOnce = (element: HTMLElement | null) => element?.focus();
