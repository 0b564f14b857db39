import { Info } from 'lucide-react';
import { cn } from './classNames.ts';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './Tooltip.tsx';

/** An "i" that explains what it stands beside. */
export function HelpTip({ text, className }: { text: string; className?: string }) {
  return (
    <TooltipProvider delayDuration={150}>
      <Tooltip>
        <TooltipTrigger aria-label={text} className={cn('inline-flex rounded-full text-muted-foreground', className)}>
          <Info aria-hidden className="size-3.5" />
        </TooltipTrigger>
        <TooltipContent>{text}</TooltipContent>
      </Tooltip>
    </TooltipProvider>
  );
}
