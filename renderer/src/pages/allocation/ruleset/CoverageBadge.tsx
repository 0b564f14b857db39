import { Badge } from '#page/components/Badge.tsx';

export const percentText = (coverage: number) => `${(coverage * 100).toFixed(2)}%`;

/** How much of something is allocated, 0 to 1. */
export function CoverageBadge({ coverage }: { coverage: number }) {
  // What is shown as 100.00% counts as all of it.
  const state = coverage * 100 >= 99.995 ? 'success' : coverage > 0 ? 'warning' : 'destructive';
  return (
    <Badge variant={state} className="tnum">
      {percentText(coverage)}
    </Badge>
  );
}
