import type { ReactNode } from 'react';
import { Card } from '#page/components/Card.tsx';
import { cn } from '#page/components/classNames.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';

interface ChartShellProps {
  title: string;
  sub?: string;
  toolbar?: ReactNode;
  children: ReactNode;
}

/** The width in pixels from which the toolbar stands beside the title. */
const WIDE = 560;

/** A chart that fills what its heading leaves of the card. */
export function ChartShell({ title, sub, toolbar, children }: ChartShellProps) {
  const { ref, compact } = useOverflowMode(WIDE);
  return (
    <Card ref={ref} className="min-w-0 gap-2 py-3">
      <div className={cn('flex gap-x-3 gap-y-2 px-4', compact ? 'flex-col' : 'items-start justify-between')}>
        <div className="min-w-0">
          <h3 className="text-[14px] leading-5 font-semibold">{title}</h3>
          {sub && <p className="truncate text-caption text-muted-foreground">{sub}</p>}
        </div>
        {toolbar && <div className="flex min-w-0 flex-wrap items-center gap-2">{toolbar}</div>}
      </div>
      <div className="flex min-h-55 grow flex-col px-4">{children}</div>
    </Card>
  );
}
