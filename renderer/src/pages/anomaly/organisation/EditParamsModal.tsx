import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import type { ParamsEditorProps } from '../column/AnomalyViewScope.ts';
import { OnDemandFields } from '../params/OnDemandFields.tsx';
import { onDemandDraft, onDemandParams } from '../params/onDemandDraft.ts';
import { ParamsDialog } from '../params/ParamsDialog.tsx';
import { SubscriptionFields } from '../params/SubscriptionFields.tsx';
import { subscriptionDraft, subscriptionParams } from '../params/subscriptionDraft.ts';

interface EditParamsModalProps extends ParamsEditorProps {
  domainId: string;
  rulesetId: string;
  groupId: string;
}

/** How one cost centre's costs are judged. */
export function EditParamsModal({ data, chargeType, domainId, rulesetId, groupId, ...dialog }: EditParamsModalProps) {
  const { rbacAccessId } = useGrant();
  const { onDemand, subscription } = data.summary;
  const frame = { ...dialog, chargeType, subject: data.groupKey.key };
  const request = { domainId, rulesetId, groupId, groupBy: 'unit', granularity: 'daily' };
  if (chargeType === 'onDemand') {
    return (
      <ParamsDialog
        {...frame}
        initial={onDemandDraft(onDemand.algoParams)}
        write={async (changes, applyToAll) => {
          const now = (await dialog.onRefresh()).summary.onDemand.algoParams;
          const params = onDemandParams(now, { ...onDemandDraft(now), ...changes });
          return BillsService.updateUBillAnomalyParamsOnDemand(
            domainId,
            { ...request, params, applyToAll },
            rbacAccessId,
          );
        }}
      >
        {(draft, onChange) => <OnDemandFields draft={draft} onChange={onChange} />}
      </ParamsDialog>
    );
  }
  return (
    <ParamsDialog
      {...frame}
      initial={subscriptionDraft(subscription.algoParams)}
      write={async (changes, applyToAll) => {
        const now = (await dialog.onRefresh()).summary.subscription.algoParams;
        const params = { ...now, ...subscriptionParams({ ...subscriptionDraft(now), ...changes }) };
        return BillsService.updateUBillAnomalyParamsSubscription(
          domainId,
          { ...request, params, applyToAll },
          rbacAccessId,
        );
      }}
    >
      {(draft, onChange) => <SubscriptionFields draft={draft} onChange={onChange} />}
    </ParamsDialog>
  );
}
