import type { ComponentProps, ReactNode } from 'react';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './Tooltip.tsx';

interface WithTooltipProps extends ComponentProps<typeof TooltipContent> {
  /** What unfolds. */
  tip: ReactNode;
  /** How long the pointer must rest, in milliseconds. */
  delay?: number;
  /** The one element that it belongs to. */
  children: ReactNode;
}

/** Unfolds more about an element beside it, while the pointer or the focus is on it. */
export function WithTooltip({ tip, delay = 150, children, ...bubble }: WithTooltipProps) {
  return (
    <TooltipProvider delayDuration={delay}>
      <Tooltip>
        <TooltipTrigger asChild>{children}</TooltipTrigger>
        <TooltipContent {...bubble}>{tip}</TooltipContent>
      </Tooltip>
    </TooltipProvider>
  );
}
