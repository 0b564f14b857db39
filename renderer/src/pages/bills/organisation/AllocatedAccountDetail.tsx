import { useTranslation } from 'react-i18next';
import type { UBill } from '#common/billRecords.ts';
import { DetailPanelTabs } from '#page/components/DetailPanelTabs.tsx';
import { AllocatedUsage } from '#page/pages/anomaly/index.ts';
import { BillRowsTable } from '../aggregate/BillRowsTable.tsx';
import type { AllocatedBill } from './allocatedBills.ts';
import type { AllocationSource } from './AllocationOverview.tsx';

interface AllocatedAccountDetailProps extends AllocationSource {
  bill: AllocatedBill;
  /** Absent for a range, whose usage can't be read at once. */
  period: Pick<UBill, 'granularity' | 'timestamp'> | undefined;
}

/** What is allocated of one account: by group, with the share that is borne, and by charge item. */
export function AllocatedAccountDetail({
  bill,
  period,
  domainId,
  unitId,
  rulesetId,
  currency,
}: AllocatedAccountDetailProps) {
  const { t } = useTranslation('bills');
  const groups = (bill.groups ?? []).map((group, index) => {
    const share = group.coverage === undefined ? '' : `${t('allocation.ratio')} ${(group.coverage * 100).toFixed(2)}%`;
    return {
      id: `${group.groupKey.key} ${group.unitId ?? ''} ${index}`,
      name: group.groupKey.key || group.groupKey.desc,
      sub: [group.unitName, share].filter(Boolean).join(' · '),
      money: group,
      canExpand: false,
    };
  });
  return (
    <DetailPanelTabs
      tabs={[
        {
          id: 'groups',
          label: t('allocation.tabGroups'),
          content: (
            <BillRowsTable
              toolbar={false}
              rows={groups}
              heading={t('allocation.group')}
              currency={currency}
              empty={t('pbill.noGroups')}
              renderDetail={() => null}
            />
          ),
        },
        ...(period
          ? [
              {
                id: 'usage',
                label: t('allocation.tabUsage'),
                content: (
                  <AllocatedUsage
                    account={bill.account}
                    granularity={period.granularity}
                    timestamp={period.timestamp}
                    currency={currency}
                    domainId={domainId}
                    groupId={unitId ?? domainId}
                    rulesetId={rulesetId}
                  />
                ),
              },
            ]
          : []),
      ]}
    />
  );
}
