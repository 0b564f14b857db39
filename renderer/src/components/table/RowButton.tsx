import type { LucideIcon } from 'lucide-react';
import { Button } from '../Button.tsx';
import { WithTooltip } from '../WithTooltip.tsx';

interface RowButtonProps {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
}

/** An action of a table's row. */
export function RowButton({ icon: Icon, label, onClick }: RowButtonProps) {
  return (
    <WithTooltip tip={label} delay={300}>
      <Button variant="ghost" size="icon" className="size-7" aria-label={label} onClick={onClick}>
        <Icon aria-hidden className="size-3.5" />
      </Button>
    </WithTooltip>
  );
}
