import type { ReactNode } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { Metric } from '#common/billRecords.ts';
import type { PeriodKey } from '#common/period.ts';
import { cn } from '#page/components/classNames.ts';
import { CurrencySelector } from '#page/components/CurrencySelector.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import type { AddressPatch } from '#page/billParts/address/BillsViewParams.ts';
import { metricParams } from '#page/billParts/address/metricParam.ts';
import { usePickPeriod } from '#page/billParts/address/usePickPeriod.ts';
import { PBillMobileToolbar } from '#page/billParts/controls/PBillMobileToolbar.tsx';
import { PeriodPicker } from '#page/components/period/PeriodPicker.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';
import { DashboardMoreMenu } from './DashboardMoreMenu.tsx';
import { MetricToggle } from './MetricToggle.tsx';

interface AccountDashboardToolbarProps {
  account: ProvAccount;
  scopeSlot?: ReactNode;
  accountSelector?: ReactNode;
  serviceSelector: ReactNode;
  period: PeriodKey;
  metric: Metric;
  currency: string;
  onChange: (patch: AddressPatch) => void;
}

/** Gives way before the line breaks. */
const SHRINKING = 'max-w-60 min-w-0 grow basis-40';

/** Everything that the dashboard's address holds, in one row where there is room. */
export function AccountDashboardToolbar({
  account,
  scopeSlot,
  accountSelector,
  serviceSelector,
  period,
  metric,
  currency,
  onChange,
}: AccountDashboardToolbarProps) {
  const { ref, compact } = useOverflowMode(720);
  const setPeriod = usePickPeriod();
  const setMetric = (next: Metric) => onChange(metricParams(next));
  const setCurrency = (next: string) => onChange({ currency: next });
  // In a second line there is nothing to divide.
  const oneLine = cn('hidden', accountSelector ? '@min-[1040px]:block' : '@min-[840px]:block');
  const scope = scopeSlot ?? (
    <ScopeSwitcherButton
      logo={<ProviderLogo type={account.type} size="sm" />}
      name={account.name || account.id}
      subtitle={account.id}
      className="w-full"
    />
  );
  return (
    <div ref={ref} className="@container">
      {compact ? (
        <PBillMobileToolbar
          scope={scope}
          menu={
            <DashboardMoreMenu
              metric={metric}
              onMetricChange={setMetric}
              currency={currency}
              onCurrencyChange={setCurrency}
              currencyFallback={account.currency ?? ''}
            />
          }
          account={accountSelector}
          extra={serviceSelector}
          date={<PeriodPicker value={period} onChange={setPeriod} className="flex-1" />}
        />
      ) : (
        <div className="flex flex-wrap items-center gap-2 rounded-card border border-border bg-card px-3 py-[6px]">
          <div className={SHRINKING}>{scope}</div>
          {accountSelector && (
            <>
              <Divider className={oneLine} />
              {accountSelector}
            </>
          )}
          <div className={cn(SHRINKING, '[&_button]:min-h-9')}>{serviceSelector}</div>
          <Divider className={oneLine} />
          <PeriodPicker value={period} onChange={setPeriod} />
          <div className="ml-auto flex items-center gap-2">
            <MetricToggle value={metric} onChange={setMetric} />
            <Divider />
            <CurrencySelector
              variant="toolbar"
              currency={currency}
              onChange={setCurrency}
              fallback={account.currency ?? ''}
            />
          </div>
        </div>
      )}
    </div>
  );
}

const Divider = ({ className }: { className?: string }) => (
  <span aria-hidden className={cn('h-5 w-px shrink-0 bg-border', className)} />
);
