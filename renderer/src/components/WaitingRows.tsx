import { cn } from './classNames.ts';
import { Skeleton } from './Skeleton.tsx';

interface WaitingRowsProps {
  /** How many are expected. */
  rows: number;
  /** Sets the height of a row. */
  className: string;
}

/** Keep the room of a list while it is read. Where no rows are expected, that of the line which will say so. */
export function WaitingRows({ rows, className }: WaitingRowsProps) {
  return Array.from({ length: rows || 1 }, (_, row) => (
    <span
      key={row}
      className={cn('flex items-center border-b border-rule px-4 last:border-b-0', rows ? className : 'h-11')}
    >
      <Skeleton className="w-2/3" />
    </span>
  ));
}
