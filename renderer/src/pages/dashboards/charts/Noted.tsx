import type { ReactNode } from 'react';

interface NotedProps {
  chart: ReactNode;
  note: ReactNode;
}

/** What a panel shows, over what there is to say about it. */
export function Noted({ chart, note }: NotedProps) {
  return (
    <div className="flex h-full flex-col gap-1.5">
      <div className="min-h-0 flex-1">{chart}</div>
      {note}
    </div>
  );
}
