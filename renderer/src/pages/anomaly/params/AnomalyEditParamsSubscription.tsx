import type { ProvAccount } from '#common/accountRecords.ts';
import { buildBillIncludes } from '#common/billFilters.ts';
import type { BillFilters } from '#common/billRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { nameOfData } from '../days/buildAnomalyExtData.ts';
import type { ParamsEditorProps } from '../column/AnomalyViewScope.ts';
import { SubscriptionFields } from './SubscriptionFields.tsx';
import { isSubscriptionDirty, subscriptionDraft, subscriptionParams } from './subscriptionDraft.ts';
import { ParamsDialog } from './ParamsDialog.tsx';

type AnomalyEditParamsSubscriptionProps = Omit<ParamsEditorProps, 'chargeType'> &
  BillFilters & { account: ProvAccount };

/** How the subscriptions of one group of an account are judged. */
export function AnomalyEditParamsSubscription({
  account,
  data,
  filterDimensions,
  filterTags,
  ...dialog
}: AnomalyEditParamsSubscriptionProps) {
  const { rbacAccessId } = useGrant();
  const stored = data.summary.subscription.algoParams;
  return (
    <ParamsDialog
      {...dialog}
      chargeType="subscription"
      subject={nameOfData(data)}
      initial={subscriptionDraft(stored)}
      isDirty={draft => isSubscriptionDirty(stored, draft)}
      write={async (changes, applyToAll) => {
        const now = (await dialog.onRefresh()).summary.subscription.algoParams;
        return AccountService.updateAnomalyParamsSubscription(
          account.id,
          {
            granularity: 'daily',
            groupBy: data.groupBy,
            groupKey: data.groupKey.key,
            includes: buildBillIncludes(filterDimensions, filterTags),
            params: subscriptionParams({ ...subscriptionDraft(now), ...changes }),
            applyToAll,
          },
          rbacAccessId,
        );
      }}
    >
      {(draft, onChange) => <SubscriptionFields draft={draft} currency={account.currency} onChange={onChange} />}
    </ParamsDialog>
  );
}
