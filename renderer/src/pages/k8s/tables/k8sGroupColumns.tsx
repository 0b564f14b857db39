import type { TFunction } from 'i18next';
import { badgeVariants } from '#page/components/Badge.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import type { K8sBillGroup } from '../billGroups.ts';
import { k8sMoneyColumns } from './k8sMoneyColumns.ts';

const column = tableColumns<K8sBillGroup>();

export const searchGroups = searchFilterFn<K8sBillGroup>(({ label, code }) => `${label} ${code}`);

/** A group with the number of its cost objects, and what it costs. */
export function k8sGroupColumns(
  t: TFunction<'k8s'>,
  currency: string,
  groupHeader: string,
  { roomy = false, withChange }: { roomy?: boolean; withChange: boolean },
): TableColumnDef<K8sBillGroup>[] {
  return [
    column.accessor('label', {
      id: 'group',
      header: groupHeader,
      enableHiding: false,
      cell: ({ row: { original } }) => <GroupCell group={original} />,
    }),
    ...k8sMoneyColumns<K8sBillGroup>({ t, currency, roomy, withChange }),
  ];
}

function GroupCell({ group: { label, code, count } }: { group: K8sBillGroup }) {
  return (
    <span className="flex min-w-0 items-center gap-2 leading-4">
      <span className="flex min-w-0 flex-col">
        <span className="truncate" title={label}>
          {label}
        </span>
        {code && (
          <span className="truncate text-[11px] leading-[14px] text-muted-foreground" title={code}>
            {code}
          </span>
        )}
      </span>
      <span className={badgeVariants({ variant: 'secondary', className: 'tnum shrink-0 select-none' })}>{count}</span>
    </span>
  );
}
