import type { ReactNode } from 'react';

interface TipRowProps {
  label: string;
  value: ReactNode;
  /** Of the label. */
  color?: string | undefined;
}

/** One fact of a day in the chart's tooltip. */
export function TipRow({ label, value, color }: TipRowProps) {
  return (
    <div className="flex items-baseline justify-between gap-6">
      <span className="text-muted-foreground" style={color ? { color } : undefined}>
        {label}
      </span>
      <span className="tnum font-semibold">{value}</span>
    </div>
  );
}
