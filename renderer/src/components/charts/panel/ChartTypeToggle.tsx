/*
 * Turns chart types with icons into a row of pressed buttons. Each icon is hidden from screen
 * readers, so the label has to name the button. The chosen type stays with the caller, which
 * learns of a click through `onChange`.
 */
import type { LucideIcon } from 'lucide-react';
import { PressedButtons } from './PressedButtons.tsx';

interface ChartTypeToggleProps<Type extends string> {
  value: Type;
  options: readonly { id: Type; icon: LucideIcon; label: string }[];
  onChange: (type: Type) => void;
}

/** How a chart is drawn. */
export function ChartTypeToggle<Type extends string>({ value, options, onChange }: ChartTypeToggleProps<Type>) {
  return (
    <PressedButtons
      value={value}
      onChange={onChange}
      className="w-7"
      options={options.map(({ id, icon: Icon, label }) => ({
        id,
        label,
        content: <Icon aria-hidden className="size-3.5" />,
      }))}
    />
  );
}
