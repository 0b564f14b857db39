import { cn } from '#page/components/classNames.ts';
import { GrantActions } from './GrantActions.tsx';
import { ScopeBadge, SourceBadge, TypeBadge } from './grantBadges.tsx';
import type { GrantRow } from './GrantRow.ts';
import { TargetCell } from './TargetCell.tsx';

/** A grant where the table has no room. */
export function CompactRow({ row, showSource }: { row: GrantRow; showSource: boolean }) {
  return (
    <li className={cn('border-b border-rule px-4 py-2.5 last:border-b-0', !row.editable && 'bg-foreground/3')}>
      <div className="flex items-center justify-between gap-2">
        <TargetCell row={row} />
        <GrantActions row={row} />
      </div>
      <div className="mt-1.5 flex min-w-0 flex-wrap items-center gap-1.5 pl-10 text-caption">
        <TypeBadge row={row} />
        <ScopeBadge row={row} />
        {showSource && <SourceBadge row={row} />}
      </div>
    </li>
  );
}
