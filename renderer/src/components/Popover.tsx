/*
 * Wraps the Radix popover with the app's look, keyboard path and naming. The trigger and the panel
 * find each other through `aria-controls`, which Radix sets on the trigger to the panel's id: a
 * key press uses it to move focus into the panel, and the mounting panel uses it to take its name
 * from the trigger.
 */
import { Popover as PopoverPrimitive } from 'radix-ui';
import type { ComponentProps, KeyboardEvent, TouchEvent, WheelEvent } from 'react';
import { cn } from './classNames.ts';
import { FOCUSABLE } from './focusAtOnce.ts';
import { MenuPresence } from './menuRegistry.ts';
import { usePageZoom } from './pageZoom.ts';
import { useKeptFocus } from './useKeptFocus.ts';

export const Popover = PopoverPrimitive.Root;
export const PopoverAnchor = PopoverPrimitive.Anchor;

/** Some panels leave the focus on their trigger when they open: from there Tab and ArrowDown lead into them. */
function leadIn(event: KeyboardEvent<HTMLButtonElement>) {
  // Without `aria-controls` the empty id finds nothing, and a closed panel isn't in the document.
  // In both cases the key keeps its usual effect.
  const panel = document.getElementById(event.currentTarget.getAttribute('aria-controls') ?? '');
  // Shift+Tab is left alone, so that the user can still go backwards from the trigger.
  if (!panel || event.shiftKey || !['Tab', 'ArrowDown'].includes(event.key)) return;
  event.preventDefault();
  // Elements that match but aren't rendered can't take the focus, so the first visible one is
  // sought. A panel with none gets the focus itself.
  const first = [...panel.querySelectorAll<HTMLElement>(FOCUSABLE)].find(each => each.checkVisibility());
  (first ?? panel).focus();
}

export function PopoverTrigger(props: ComponentProps<typeof PopoverPrimitive.Trigger>) {
  const onKeyDown = (event: KeyboardEvent<HTMLButtonElement>) => {
    // The caller's handler runs first, while the focus is still on the trigger.
    props.onKeyDown?.(event);
    leadIn(event);
  };
  return <PopoverPrimitive.Trigger {...useKeptFocus({ ...props, onKeyDown })} />;
}

/** A panel without a name of its own is called after what opens it. */
function nameAfterTrigger(panel: HTMLElement | null) {
  // A ref is also called with null when the panel goes away; then there is nothing to name.
  const trigger = panel && document.querySelector(`[aria-controls="${panel.id}"]`);
  if (!trigger || panel.ariaLabel || panel.hasAttribute('aria-labelledby')) return;
  // An id that the trigger already has is kept, since labels and other references may rely on it.
  trigger.id ||= `${panel.id}-trigger`;
  panel.setAttribute('aria-labelledby', trigger.id);
}

export function PopoverContent({
  className,
  align = 'start',
  sideOffset = 4,
  onWheel,
  onTouchMove,
  style,
  children,
  ...props
}: ComponentProps<typeof PopoverPrimitive.Content>) {
  // This is the same height limit as in the class list below; a change to one needs the other.
  const zoomed = usePageZoom('var(--radix-popover-content-available-height)', style);
  return (
    <PopoverPrimitive.Portal>
      <PopoverPrimitive.Content
        ref={nameAfterTrigger}
        data-popover-content=""
        align={align}
        sideOffset={sideOffset}
        collisionPadding={8}
        className={cn(
          'z-401 max-h-(--radix-popover-content-available-height) overflow-hidden rounded-card border border-border',
          'app-no-drag bg-popover text-body text-foreground shadow-float outline-none',
          'transition-opacity duration-120 starting:opacity-0',
          className,
        )}
        // An open dialog blocks scrolling everywhere outside itself, and this panel lies outside it.
        onWheel={(event: WheelEvent<HTMLDivElement>) => {
          event.stopPropagation();
          onWheel?.(event);
        }}
        onTouchMove={(event: TouchEvent<HTMLDivElement>) => {
          event.stopPropagation();
          onTouchMove?.(event);
        }}
        style={zoomed}
        {...props}
      >
        <MenuPresence />
        {children}
      </PopoverPrimitive.Content>
    </PopoverPrimitive.Portal>
  );
}
