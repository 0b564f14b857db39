import { Tooltip as TooltipPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { usePageZoom } from './pageZoom.ts';

/** Sets the opening delay of the tooltips inside it. */
export const TooltipProvider = TooltipPrimitive.Provider;
export const Tooltip = TooltipPrimitive.Root;
export const TooltipTrigger = TooltipPrimitive.Trigger;

type TooltipContentProps = ComponentProps<typeof TooltipPrimitive.Content> & {
  /** Where to draw the bubble; the page's body by default. */
  container?: HTMLElement | null;
};

const OPEN_LAYER = '[role="dialog"],[role="menu"],[role="listbox"],[data-popover-content]';

/**
 * A tooltip takes the Escape key for itself. If a dialog or menu is open below it, the key is sent once more, so that
 * one press closes both.
 */
function passEscapeOn({ target }: KeyboardEvent): void {
  if (!document.querySelector(OPEN_LAYER)) return;
  // Once the tooltip has gone: only the topmost layer listens.
  setTimeout(() => {
    const from = (target as Element).isConnected ? (target as Element) : document.body;
    from.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  });
}

export function TooltipContent({ className, container, sideOffset = 4, style, ...props }: TooltipContentProps) {
  const zoomed = usePageZoom('100vh', style);
  return (
    <TooltipPrimitive.Portal container={container}>
      <TooltipPrimitive.Content
        sideOffset={sideOffset}
        collisionPadding={8}
        onEscapeKeyDown={passEscapeOn}
        style={zoomed}
        className={cn(
          'z-300 max-w-80 rounded-control border border-border bg-popover px-2 py-1 text-caption wrap-anywhere text-foreground',
          'app-no-drag shadow-float transition-opacity duration-120 starting:opacity-0',
          className,
        )}
        {...props}
      />
    </TooltipPrimitive.Portal>
  );
}
