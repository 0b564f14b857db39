import type { ProvAccount } from '#common/accountRecords.ts';
import { buildBillIncludes } from '#common/billFilters.ts';
import type { BillFilters } from '#common/billRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { nameOfData } from '../days/buildAnomalyExtData.ts';
import type { ParamsEditorProps } from '../column/AnomalyViewScope.ts';
import { OnDemandFields } from './OnDemandFields.tsx';
import { isOnDemandDirty, onDemandDraft, onDemandParams } from './onDemandDraft.ts';
import { ParamsDialog } from './ParamsDialog.tsx';

type AnomalyEditParamsOnDemandProps = Omit<ParamsEditorProps, 'chargeType'> & BillFilters & { account: ProvAccount };

/** How what one group of an account is charged by use is judged. */
export function AnomalyEditParamsOnDemand({
  account,
  data,
  filterDimensions,
  filterTags,
  ...dialog
}: AnomalyEditParamsOnDemandProps) {
  const { rbacAccessId } = useGrant();
  const stored = data.summary.onDemand.algoParams;
  return (
    <ParamsDialog
      {...dialog}
      chargeType="onDemand"
      subject={nameOfData(data)}
      initial={onDemandDraft(stored)}
      isDirty={draft => isOnDemandDirty(stored, draft)}
      write={async (changes, applyToAll) => {
        const now = (await dialog.onRefresh()).summary.onDemand.algoParams;
        return AccountService.updateAnomalyParamsOnDemand(
          account.id,
          {
            granularity: 'daily',
            groupBy: data.groupBy,
            groupKey: data.groupKey.key,
            includes: buildBillIncludes(filterDimensions, filterTags),
            params: onDemandParams(now, { ...onDemandDraft(now), ...changes }),
            applyToAll,
          },
          rbacAccessId,
        );
      }}
    >
      {(draft, onChange) => <OnDemandFields draft={draft} currency={account.currency} onChange={onChange} />}
    </ParamsDialog>
  );
}
