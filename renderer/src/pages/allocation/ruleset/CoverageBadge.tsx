import { percentText } from '#common/percentText.ts';
import { Badge } from '#page/components/Badge.tsx';

/** How much of something is allocated, 0 to 1. */
export function CoverageBadge({ coverage }: { coverage: number }) {
  // What is shown as 100.00% counts as all of it.
  const state = coverage * 100 >= 99.995 ? 'success' : coverage > 0 ? 'warning' : 'destructive';
  return (
    <Badge variant={state} className="tnum">
      {percentText(coverage * 100)}
    </Badge>
  );
}
