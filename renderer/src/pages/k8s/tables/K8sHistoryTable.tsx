import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sGroupBy } from '#page/api/K8sService.ts';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { K8sBillTable } from './K8sBillTable.tsx';
import { K8sPeriodTable, type K8sPeriodTableProps } from './K8sPeriodTable.tsx';

interface K8sHistoryTableProps extends K8sPeriodTableProps {
  groupBy: K8sGroupBy;
  labelKey: string;
}

/** A longer period of a cluster, by groups or by months or days. */
export function K8sHistoryTable({ groupBy, labelKey, onOpenPeriod, ...range }: K8sHistoryTableProps) {
  const { t } = useTranslation('k8s');
  const [view, setView] = useState<'period' | 'group'>('group');
  return (
    <section className="min-w-0 rounded-card border border-border bg-card">
      <div className="px-3 pt-2.5">
        <SegmentedSwitch
          value={view}
          onChange={setView}
          options={[
            { value: 'period', label: t('table.byPeriod') },
            { value: 'group', label: t('table.byGroup') },
          ]}
          optionClassName="h-6"
        />
      </div>
      {view === 'period' ? (
        <K8sPeriodTable {...range} onOpenPeriod={onOpenPeriod} />
      ) : (
        <div className="*:border-0">
          <K8sBillTable {...range} groupBy={groupBy} labelKey={labelKey} />
        </div>
      )}
    </section>
  );
}
