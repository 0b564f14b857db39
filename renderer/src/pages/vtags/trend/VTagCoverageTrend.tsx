import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { recentMonths } from '#page/components/charts/coverageCells.ts';
import { CoverageMonth } from '#page/components/charts/CoverageMonth.tsx';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { type CoverageRow, leastCoveredFirst, trimMonths } from './coverageRows.ts';
import { useCoverageByMonth } from './useCoverageByMonth.ts';

const RANGES = ['6', '12', 'all'] as const;
const NO_ACCOUNTS: ProvAccount[] = [];

/** Without a month, as it is now. */
type OpenAccount = (accountId: string, month?: string) => void;

/** How much of each account's cost has a value of the key, month by month. */
export function VTagCoverageTrend({ keyId, onOpenAccount }: { keyId: string; onOpenAccount: OpenAccount }) {
  const { t } = useTranslation('vt');
  const [range, setRange] = useState<(typeof RANGES)[number]>('12');
  const accounts = useOwnAccounts();
  const now = useCurrentMonth();
  const recent = range === 'all' ? undefined : recentMonths(Number(range), now);
  const list = accounts.data?.data?.accountList ?? NO_ACCOUNTS;
  const { rows, loading, failure, retry } = useCoverageByMonth(keyId, list, recent?.[0], now);
  const months = trimMonths(
    recent ?? [...new Set(rows.flatMap(({ percents }) => [...percents.keys()]))].toSorted(),
    rows,
  );

  function body() {
    if (accounts.loading || loading) return <LoadingState variant="table" label={t('loading')} />;
    if (!accounts.data) return <QueryErrorState error={accounts.cause} onRetry={accounts.refresh} />;
    if (failure) return <QueryErrorState error={failure} onRetry={retry} className="border-0" />;
    if (months.length === 0) return <p className="py-12 text-center text-muted-foreground">{t('trend.empty')}</p>;
    return <Grid months={months} rows={leastCoveredFirst(rows, months.at(-1)!)} onOpenAccount={onOpenAccount} />;
  }
  return (
    <section className="rounded-card border border-border bg-card">
      <header className="flex flex-wrap items-center justify-between gap-3 px-4 pt-3 pb-2">
        <div className="flex min-w-0 flex-wrap items-baseline gap-x-3">
          <h2 className="text-title font-semibold">{t('trend.accounts')}</h2>
          <p className="text-caption text-muted-foreground">{t('trend.accountsHint')}</p>
        </div>
        <SegmentedSwitch
          value={range}
          ariaLabel={t('tabTrend')}
          options={RANGES.map(value => ({
            value,
            label: value === 'all' ? t('trend.all') : t('trend.months', { count: Number(value) }),
          }))}
          onChange={setRange}
        />
      </header>
      <div className="flex flex-wrap justify-between gap-x-4 border-b border-rule px-4 pb-2 text-caption text-muted-foreground">
        <span className="tnum">{months.length > 0 && `${months[0]} — ${months.at(-1)}`}</span>
        <span className="flex gap-4">
          <Legend label={t('trend.legendFull')} look="bg-info/40" />
          <Legend label={t('trend.legendPartial')} look="bg-warning/40" />
          <Legend label={t('trend.legendNoBill')} look="border border-dashed border-muted-foreground/50" />
        </span>
      </div>
      {body()}
    </section>
  );
}

function Legend({ label, look }: { label: string; look: string }) {
  return (
    <span className="flex items-center gap-1.5">
      <span aria-hidden className={cn('h-2.5 w-3.5 rounded-[3px]', look)} />
      {label}
    </span>
  );
}

interface GridProps {
  months: readonly string[];
  rows: readonly CoverageRow<ProvAccount>[];
  onOpenAccount: OpenAccount;
}

function Grid({ months, rows, onOpenAccount }: GridProps) {
  const { t } = useTranslation('vt');
  return (
    <div className="overflow-x-auto px-4 py-3">
      <div
        className="grid items-center gap-x-1 gap-y-2"
        style={{
          gridTemplateColumns: `220px repeat(${months.length}, minmax(34px, 1fr)) 16px`,
          minWidth: Math.max(760, 300 + 40 * months.length),
        }}
      >
        <span className="text-[11px] tracking-[0.04em] text-muted-foreground uppercase">{t('home.account')}</span>
        {months.map((month, index) => (
          <span key={month} className="tnum text-center text-caption text-muted-foreground">
            {index === 0 || month.endsWith('-01') ? month.slice(2) : Number(month.slice(5))}
          </span>
        ))}
        <span />
        {rows.map(({ account, supported, percents }) => (
          <div key={account.id} className="contents">
            <button
              type="button"
              className="flex min-w-0 rounded-control hover:brightness-125"
              onClick={() => onOpenAccount(account.id)}
            >
              <Identity mark={<ProviderLogo type={account.type} />} name={account.name} id={account.id} />
            </button>
            {supported ? (
              months.map(month => (
                <Cell
                  key={month}
                  month={month}
                  percent={percents.get(month)}
                  onClick={() => onOpenAccount(account.id, month)}
                />
              ))
            ) : (
              <span className="text-muted-foreground" style={{ gridColumn: `span ${months.length}` }}>
                {t('home.unsupported')}
              </span>
            )}
            <ChevronRight aria-hidden className="size-4 text-muted-foreground" />
          </div>
        ))}
      </div>
    </div>
  );
}

function Cell({ month, percent, onClick }: { month: string; percent: number | undefined; onClick: () => void }) {
  const { t } = useTranslation('vt');
  const hint =
    percent === undefined ? `${month} · ${t('home.noBill')}` : t('trend.cellHint', { month, pct: percent.toFixed(2) });
  return <CoverageMonth percent={percent} hint={hint} onClick={onClick} />;
}
