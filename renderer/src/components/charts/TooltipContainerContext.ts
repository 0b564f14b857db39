import { createContext } from 'react';

/** Where hover bubbles are drawn; a dialog with tables sets its body, so that they scroll and close with it. */
export const TooltipContainerContext = createContext<HTMLElement | null>(null);
