import type { ReactNode } from 'react';

interface ChartRowProps {
  chart: ReactNode;
  /** As high as the chart beside it, whatever it lists; in a narrow page it follows the chart. */
  aside: ReactNode;
}

/** A bill's chart and what explains it, on the columns of the summary above. */
export function ChartRow({ chart, aside }: ChartRowProps) {
  return (
    <div className="@container">
      <div className="grid gap-3 @min-[1080px]:grid-cols-4">
        <div className="min-w-0 @min-[1080px]:col-span-3">{chart}</div>
        <div className="relative min-w-0">
          <div className="flex max-h-[420px] flex-col *:min-h-0 *:flex-1 @min-[1080px]:absolute @min-[1080px]:inset-0 @min-[1080px]:max-h-none">
            {aside}
          </div>
        </div>
      </div>
    </div>
  );
}
