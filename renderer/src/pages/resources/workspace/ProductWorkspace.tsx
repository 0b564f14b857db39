import { type ReactNode, useState } from 'react';
import type { ProductView } from '../productViews.ts';
import type { ProductStatsProps, WorkspaceFilter } from './productContracts.ts';

interface ProductWorkspaceProps extends ProductView {
  /** What its table is narrowed to at first. */
  openedWith?: WorkspaceFilter | undefined;
  onOpenProduct: ProductStatsProps['onOpenProduct'];
  actions: ReactNode;
  footnote: ReactNode;
}

/** One product: its figures, which can narrow the table under them. */
export function ProductWorkspace({ Stats, Table, openedWith, ...page }: ProductWorkspaceProps) {
  const [filter, setFilter] = useState<WorkspaceFilter | null>(openedWith ?? null);
  return (
    <div className="flex flex-col gap-3">
      <Stats {...page} filter={filter} onFilterChange={setFilter} />
      <Table externalFilter={filter} />
    </div>
  );
}
