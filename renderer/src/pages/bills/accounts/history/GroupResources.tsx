import { useTranslation } from 'react-i18next';
import type { TimePeriod } from '#common/billRecords.ts';
import { granularityOf } from '#common/segments.ts';
import { billTotals } from '#page/components/table/billTotals.ts';
import { Select } from '#page/components/Select.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { BillAccountSelector } from '../../controls/BillAccountSelector.tsx';
import { BillScopeBar } from '../../controls/BillScopeBar.tsx';
import { ResourceBillSummaryTable } from '../../resources/ResourceBillSummaryTable.tsx';
import { accountOption } from '../tables/accountOption.tsx';
import type { ServicePeriod } from './servicePeriods.ts';

interface GroupResourcesProps {
  slice: { accountId: string; accountType: string; groupBy: string; groupKey: string; currency: string };
  periods: readonly ServicePeriod[];
  select: {
    accounts: readonly { id: string; name: string; type: string }[];
    value: string;
    onChange: (accountId: string) => void;
  };
  range: TimePeriod;
}

/** The resources behind a service of one account, month by month. A month covered in part is offered day by day. */
export function GroupResources({ slice, periods, select, range }: GroupResourcesProps) {
  const { t } = useTranslation('bills');
  const { accountId, currency } = slice;
  const [picked, setPicked] = useKeyedState(accountId, '');
  const offered = periods.flatMap(({ parts }) => parts);
  const period = offered.includes(picked) ? picked : offered[0];
  if (!period) return <p className="text-muted-foreground">{t('detail.noHistory')}</p>;

  const totals = billTotals(periods.find(each => each.period === period)?.money);
  const hasTotals = periods.some(each => each.period === period);
  return (
    <div className="flex flex-col gap-3">
      <BillScopeBar
        currency={currency}
        {...(hasTotals && {
          metrics: { invoice: totals.invoice.curr, coupon: totals.coupon, payment: totals.payment.curr },
        })}
      >
        <BillAccountSelector
          value={select.value}
          onChange={select.onChange}
          options={select.accounts.map(accountOption)}
        />
        <span className="flex items-center gap-2">
          <span className="text-caption text-muted-foreground">{t('allocation.period')}</span>
          {offered.length > 1 ? (
            <Select
              ariaLabel={t('allocation.period')}
              value={period}
              onChange={setPicked}
              options={offered.map(value => ({ value, label: value }))}
              className="tnum w-36"
            />
          ) : (
            <span className="tnum">{period}</span>
          )}
        </span>
      </BillScopeBar>
      <ResourceBillSummaryTable
        key={`${accountId}:${period}`}
        {...slice}
        abill={{ granularity: granularityOf(period), timestamp: period }}
        isExpanded
        filterDimensions={[]}
        range={{ ...range, granularity: granularityOf(range.start) }}
      />
    </div>
  );
}
