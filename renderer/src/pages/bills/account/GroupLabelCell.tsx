import type { BillGroup } from '#common/billRecords.ts';
import { badgeVariants } from '#page/components/Badge.tsx';
import { displayKey } from '#page/components/displayKey.ts';
import { isTagDim } from '#page/billParts/slice/drill/drillRows.ts';

interface GroupLabelCellProps {
  group: Pick<BillGroup, 'groupKey' | 'resourceCount'>;
  groupBy: string;
  accountType: string;
}

/** The name of a group and how many resources it has. */
export function GroupLabelCell({ group, groupBy, accountType }: GroupLabelCellProps) {
  const { key, desc } = group.groupKey;
  const label = displayKey(groupBy, key, accountType) || '—';
  return (
    <span className="flex min-w-0 items-center gap-2 leading-4">
      {isTagDim(groupBy) ? (
        <span title={label} className="max-w-[220px] truncate rounded-[4px] border border-border px-1.5 text-caption">
          {label}
        </span>
      ) : (
        <span className="flex min-w-0 flex-col">
          <span className="truncate" title={label}>
            {label}
          </span>
          {desc && desc !== label && (
            <span className="truncate text-[11px] leading-[14px] text-muted-foreground" title={desc}>
              {desc}
            </span>
          )}
        </span>
      )}
      {group.resourceCount !== undefined && (
        <span className={badgeVariants({ variant: 'secondary', className: 'tnum shrink-0 select-none' })}>
          {group.resourceCount}
        </span>
      )}
    </span>
  );
}
