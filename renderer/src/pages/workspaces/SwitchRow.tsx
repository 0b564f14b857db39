/*
 * Draws a label, an optional description and a switch in one row. It keeps no state: the switch
 * moves only when the caller answers onChange with a new checked.
 */
import { useId } from 'react';
import { Switch } from '#page/components/Switch.tsx';

interface SwitchRowProps {
  label: string;
  description?: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

export function SwitchRow({ label, description, checked, onChange }: SwitchRowProps) {
  // Ties the label to its own switch, however many rows are on the page.
  const id = useId();
  return (
    <div className="flex min-h-9 items-center justify-between gap-3">
      <div>
        <label htmlFor={id}>{label}</label>
        {description && <div className="text-caption text-muted-foreground">{description}</div>}
      </div>
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
    </div>
  );
}
