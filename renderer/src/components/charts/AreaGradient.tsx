interface AreaGradientProps {
  id: string;
  color: string | undefined;
  /** Opacity at the top, and at the bottom. */
  from: number;
  to: number;
}

/** Fades an area or a bar towards the axis. Stands among a chart's `defs`; its id fills as "url(#id)". */
export function AreaGradient({ id, color, from, to }: AreaGradientProps) {
  return (
    <linearGradient id={id} x1="0" y1="0" x2="0" y2="1">
      <stop offset="0%" stopColor={color} stopOpacity={from} />
      <stop offset="100%" stopColor={color} stopOpacity={to} />
    </linearGradient>
  );
}
