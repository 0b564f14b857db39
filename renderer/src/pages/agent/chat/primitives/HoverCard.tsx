/*
 * A card that shows more about its trigger on hover, with the behaviour left to Radix and the look
 * added here.
 */
import { HoverCard as HoverCardPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '#page/components/classNames.ts';
import { usePageZoom } from '#page/components/pageZoom.ts';

export const HoverCard = HoverCardPrimitive.Root;
export const HoverCardTrigger = HoverCardPrimitive.Trigger;

export function HoverCardContent({
  align = 'center',
  sideOffset = 8,
  className,
  style,
  ...props
}: ComponentProps<typeof HoverCardPrimitive.Content>) {
  // The caller's style goes in here and is no longer part of props, so it reaches the card only
  // through this result. The portal below keeps a scrolling parent from clipping the card.
  const zoomed = usePageZoom('100vh', style);
  return (
    <HoverCardPrimitive.Portal>
      <HoverCardPrimitive.Content
        align={align}
        sideOffset={sideOffset}
        collisionPadding={8}
        style={zoomed}
        className={cn(
          'z-401 w-72 rounded-card border border-border bg-popover p-3 text-body text-foreground shadow-float outline-none',
          'app-no-drag transition-opacity duration-120 starting:opacity-0',
          className,
        )}
        {...props}
      />
    </HoverCardPrimitive.Portal>
  );
}
