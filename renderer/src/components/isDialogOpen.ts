/** A dialog keeps the focus, and what was typed into it. */
export const isDialogOpen = (): boolean => document.querySelector('[role="dialog"][data-state="open"]') !== null;
