import { CalendarDays, ChevronDown, ChevronLeft, ChevronRight, Lock } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { pad } from '#common/period.ts';
import { percentText } from '#common/percentText.ts';
import { AllocationService, type MonthCoverage, type RulesetAccount } from '#page/api/AllocationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useRead } from '#page/api/useRead.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { useShortMonth } from '#page/components/useShortMonth.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { accountKey } from '../accountKey.ts';
import { coveredPercent, isException, isLocked, type MonthsState } from './monthRules.ts';

interface AllocationMonthPickerProps {
  domainId: string;
  rulesetId: string;
  state: MonthsState;
  /** Empty for the general allocation. */
  month: string;
  setMonth: (month: string) => void;
  account: RulesetAccount;
  /** Only for accounts divided by resource, which have one allocation for all months. */
  resource?: { latest: string } | undefined;
}

/** Picks the month whose allocation is edited, and tells how far each month has come. */
export function AllocationMonthPicker(props: AllocationMonthPickerProps) {
  const { state, month, resource } = props;
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const locked = isLocked(state, month);
  const customCount = (state.list ?? []).filter(({ custom }) => custom).length;
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className="flex h-8 items-center gap-2 rounded-control bg-secondary pr-2 pl-2.5 transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent">
        <CalendarDays aria-hidden className="size-3.5 text-muted-foreground" />
        <span className="hidden text-muted-foreground lg:inline">{t('allocation.edit.monthLabel')}</span>
        <span aria-hidden className="hidden h-4 w-px bg-border lg:block" />
        {month ? (
          <span className="tnum flex items-center gap-1.5 font-medium">
            <span
              aria-hidden
              className={cn(
                'size-1.5 rounded-full',
                locked ? 'bg-muted-foreground' : isException(state, month) && !resource ? 'bg-warning' : 'bg-brand',
              )}
            />
            {month}
            {locked && <Lock aria-hidden className="size-3" />}
          </span>
        ) : (
          <span className="tnum flex items-center gap-1.5 font-medium whitespace-nowrap">
            {resource
              ? t('allocation.edit.latestValue', { month: resource.latest || '—' })
              : t('allocation.edit.allMonthsGeneral')}
            {!resource && customCount > 0 && (
              <span className="rounded-full bg-warning/16 px-1.5 text-[11px] leading-4 text-warning">
                {customCount}
              </span>
            )}
          </span>
        )}
        <ChevronDown aria-hidden className="size-3.5 text-muted-foreground" />
      </PopoverTrigger>
      <PopoverContent align="end" className="w-[380px] p-3" onOpenAutoFocus={event => event.preventDefault()}>
        <Months {...props} onPicked={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  );
}

/** The months of one year. It lives while the picker is open: only then is the coverage asked for. */
function Months({
  domainId,
  rulesetId,
  state,
  month,
  setMonth,
  account,
  resource,
  onPicked,
}: AllocationMonthPickerProps & { onPicked: () => void }) {
  const { t } = useTranslation('bills');
  const now = useCurrentMonth();
  const [year, setYear] = useState(() => Number((month || now).slice(0, 4)));
  const coverage = useRead({
    queryKey: qk.allocation.coverage(domainId, rulesetId, year, accountKey(account)),
    queryFn: async () =>
      requireQuerySuccess(await AllocationService.coverage(domainId, rulesetId, year, account)).data?.list ?? [],
    staleTime: 60_000,
  });
  const byMonth = new Map((coverage.data ?? []).map(record => [record.month, record]));
  return (
    <>
      <div className="flex items-start gap-2.5">
        <CalendarDays aria-hidden className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
        <div>
          <div className="font-semibold">
            {t(resource ? 'allocation.edit.pickBillMonth' : 'allocation.edit.pickTitle')}
          </div>
          <div className="text-caption text-muted-foreground">
            {t(resource ? 'allocation.edit.pickBillMonthHint' : 'allocation.edit.pickHint')}
          </div>
        </div>
      </div>
      <div className="my-2 flex items-center justify-between">
        <IconButton label={t('common:monthPicker.prevYear')} onClick={() => setYear(year - 1)}>
          <ChevronLeft aria-hidden />
        </IconButton>
        <span aria-live="polite" className="tnum font-semibold">
          {year}
        </span>
        <IconButton
          label={t('common:monthPicker.nextYear')}
          disabled={year >= Number(now.slice(0, 4))}
          onClick={() => setYear(year + 1)}
        >
          <ChevronRight aria-hidden />
        </IconButton>
      </div>
      <div className="grid grid-cols-4 gap-1.5">
        {Array.from({ length: 12 }, (_, index) => `${year}-${pad(index + 1)}`).map(each => (
          <MonthCell
            key={each}
            month={each}
            chosen={each === month}
            locked={isLocked(state, each)}
            custom={isException(state, each) && !resource}
            coverage={byMonth.get(each)}
            loading={coverage.loading}
            onClick={() => {
              setMonth(each);
              onPicked();
            }}
          />
        ))}
      </div>
      <div className="mt-3 flex items-center gap-3 border-t border-rule pt-2 text-[11px] text-muted-foreground">
        {!resource && (
          <span className="flex items-center gap-1.5">
            <span aria-hidden className="size-2.5 rounded-[3px] border border-warning/60 bg-warning/16" />
            {t('allocation.edit.legendCustom')}
          </span>
        )}
        <span className="flex items-center gap-1">
          <Lock aria-hidden className="size-3" />
          {t('allocation.edit.legendLocked')}
        </span>
        <span className="ml-auto">{t('allocation.edit.progressLegend')}</span>
      </div>
    </>
  );
}

interface MonthCellProps {
  month: string;
  chosen: boolean;
  locked: boolean;
  custom: boolean;
  coverage: MonthCoverage | undefined;
  loading: boolean;
  onClick: () => void;
}

function MonthCell({ month, chosen, locked, custom, coverage, loading, onClick }: MonthCellProps) {
  const { t } = useTranslation('bills');
  const shortMonth = useShortMonth();
  const now = useCurrentMonth();
  const future = month > now;
  const percent = future ? undefined : coveredPercent(coverage);
  const tip =
    percent === undefined || !coverage
      ? month
      : t('allocation.edit.coverageTip', {
          month,
          pct: percent.toFixed(2),
          done: coverage.count - coverage.unassigned,
          count: coverage.count,
        });
  return (
    <button
      type="button"
      disabled={future}
      title={tip}
      aria-pressed={chosen}
      className={cn(
        'relative flex flex-col gap-1 rounded-control border border-border px-2 py-1.5 text-left transition-colors duration-150',
        'hover:bg-accent disabled:pointer-events-none disabled:opacity-40',
        locked && 'bg-[repeating-linear-gradient(135deg,rgb(var(--foreground)/0.05)_0_4px,transparent_4px_8px)]',
        custom && 'border-warning/50 bg-warning/10',
        month === now && 'border-brand',
        chosen && 'border-warning ring-2 ring-warning/40',
      )}
      onClick={onClick}
    >
      {/* The frame marks the current month, too: where its word has no room, it falls to a line that isn't seen. */}
      <span className="flex h-5 w-full flex-wrap items-center gap-x-1 overflow-hidden">
        <span className="font-medium whitespace-nowrap">{shortMonth(`${month}-01`)}</span>
        {custom && <span aria-hidden className="size-1.5 rounded-full bg-warning" />}
        {month === now && (
          <span className="text-[10px] leading-5 whitespace-nowrap text-brand">{t('allocation.edit.thisMonth')}</span>
        )}
        {locked && <Lock aria-hidden className="ml-auto size-3 text-muted-foreground" />}
      </span>
      {custom && <span className="sr-only">{t('allocation.edit.legendCustom')}</span>}
      {locked && <span className="sr-only">{t('allocation.edit.legendLocked')}</span>}
      {!future && (
        <>
          <span
            aria-hidden
            className={cn('block h-[3px] overflow-hidden rounded-full bg-foreground/10', locked && 'opacity-60')}
          >
            <span
              className={cn('block h-full rounded-full', custom ? 'bg-warning' : 'bg-brand')}
              style={{ width: `${percent ?? 0}%` }}
            />
          </span>
          <span className="tnum text-[11px] leading-3 text-muted-foreground">
            {percent === undefined ? (loading ? '\u00a0' : '—') : percentText(percent)}
          </span>
        </>
      )}
    </button>
  );
}
