import type { LucideIcon } from 'lucide-react';
import { Button } from '../Button.tsx';
import { WithTooltip } from '../WithTooltip.tsx';

interface RowButtonProps {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
  disabled?: boolean;
  /** Until its name unfolds, in milliseconds. */
  delay?: number;
}

/** An action of a table's row, or of a card that has several. */
export function RowButton({ icon: Icon, label, onClick, disabled = false, delay = 300 }: RowButtonProps) {
  return (
    <WithTooltip tip={label} delay={delay}>
      <Button variant="ghost" size="icon" className="size-7" aria-label={label} disabled={disabled} onClick={onClick}>
        <Icon aria-hidden className="size-3.5" />
      </Button>
    </WithTooltip>
  );
}
