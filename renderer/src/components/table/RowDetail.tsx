import type { ReactNode } from 'react';
import { cn } from '../classNames.ts';
import { FreshTables } from './KeptTables.tsx';

interface RowDetailProps {
  /** The table shows no `expandColumn`. */
  flush?: boolean;
  children: ReactNode;
}

/** What a row opens into, set under the text of its first column. */
export function RowDetail({ flush = false, children }: RowDetailProps) {
  return (
    <div className={cn('pt-0.5 pr-3 pb-3', flush ? 'pl-3' : 'pl-[43px]')}>
      <FreshTables>{children}</FreshTables>
    </div>
  );
}
