import type { LucideIcon } from 'lucide-react';
import { Button } from '#page/components/Button.tsx';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '#page/components/Tooltip.tsx';

interface RowButtonProps {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
}

/** An action of a table's row. */
export function RowButton({ icon: Icon, label, onClick }: RowButtonProps) {
  return (
    <TooltipProvider delayDuration={300}>
      <Tooltip>
        <TooltipTrigger asChild>
          <Button variant="ghost" size="icon" className="size-7" aria-label={label} onClick={onClick}>
            <Icon aria-hidden className="size-3.5" />
          </Button>
        </TooltipTrigger>
        <TooltipContent>{label}</TooltipContent>
      </Tooltip>
    </TooltipProvider>
  );
}
