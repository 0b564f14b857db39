import { useMemo, useState } from 'react';
import type { AllocatedUsageRow } from '#common/allocationRows.ts';
import type { Granularity } from '#common/billRecords.ts';
import { TooltipContainerContext } from '#page/components/charts/TooltipContainerContext.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { UsagePick } from './UsagePick.ts';
import { UsageOfPeriods } from './UsageOfPeriods.tsx';
import { useAllocatedUsage } from './useAllocatedUsage.ts';

interface DBillTreemapUsageModalProps {
  /** Null: nothing is open. */
  pick: UsagePick | null;
  domainId: string;
  /** The page's cost centre; absent for the whole organisation. */
  unitId?: string | undefined;
  rulesetId: string;
  currency: string;
  /** The periods of the view. */
  months: readonly string[];
  granularity?: Granularity;
  onClose: () => void;
}

/** The usage behind a leaf of an organisation's treemap. */
export function DBillTreemapUsageModal({ pick, months, onClose, ...scope }: DBillTreemapUsageModalProps) {
  const [content, setContent] = useState<HTMLElement | null>(null);
  if (!pick) return null;

  const { accountType, name, groupKey, groupLabel = groupKey } = pick;
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent ref={setContent} aria-describedby={undefined} className="max-w-[1280px]">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            {accountType && <ProviderLogo type={accountType} size="xs" />}
            <span className="line-clamp-2 min-w-0" title={`${name} · ${groupLabel}`}>
              {name}
              <span className="text-muted-foreground">{' · '}</span>
              {groupLabel}
            </span>
            <span className="tnum shrink-0 text-caption font-normal text-muted-foreground">
              {[...new Set([months[0], months.at(-1)])].join(' ~ ')}
            </span>
          </DialogTitle>
        </DialogHeader>
        <DialogBody>
          <TooltipContainerContext value={content}>
            <PickedUsage {...scope} pick={pick} months={months} />
          </TooltipContainerContext>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}

interface PickedUsageProps extends Omit<DBillTreemapUsageModalProps, 'onClose'> {
  pick: UsagePick;
}

const NO_ROWS: AllocatedUsageRow[] = [];

function PickedUsage({ pick, months, granularity = 'monthly', ...place }: PickedUsageProps) {
  const ofAccount = pick.kind === 'account';
  const owner = ofAccount ? { accountId: pick.id, mountPoint: pick.mountPoint, groupKey: pick.groupKey } : {};
  const scope = {
    ...place,
    unitId: ofAccount ? place.unitId : pick.id,
    month: months[0] ?? '',
    months,
    granularity,
  };
  const read = useAllocatedUsage(owner, scope, months.length > 0);
  const { data } = read;
  const rows = useMemo(() => pickedRows(data ?? NO_ROWS, pick), [data, pick]);
  return <UsageOfPeriods read={read} rows={rows} currency={place.currency} />;
}

/** Of a cost centre all usage comes at once. What it bears by resource has no group to go by, but its accounts. */
function pickedRows(
  rows: readonly AllocatedUsageRow[],
  { kind, groupKey, resourceAllocation = false, resourceAccountIds = [] }: UsagePick,
) {
  if (kind === 'account') return rows;
  return rows
    .filter(({ accountId = '' }) => resourceAccountIds.includes(accountId) === resourceAllocation)
    .filter(({ dimList }) => resourceAllocation || dimList?.some(dim => dim.groupKey.key === groupKey));
}
