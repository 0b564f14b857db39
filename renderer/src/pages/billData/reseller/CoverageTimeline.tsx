import { TriangleAlert } from 'lucide-react';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { ResellerPeriod } from '#page/api/ResellerService.ts';
import { cn } from '#page/components/classNames.ts';
import { useShortMonth } from '#page/components/useShortMonth.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { factorText } from './factorText.ts';
import { periodTint } from './periodTint.ts';
import { barSpan, monthWindow, periodFor, uncovered } from './resellerMonths.ts';

/** The current month and those before it. */
const WINDOW = 8;

const columns = 'grid grid-cols-8';
/** Takes the colour of its period. */
const tinted = cn(
  'border-[color-mix(in_srgb,var(--tint)_55%,transparent)] bg-[color-mix(in_srgb,var(--tint)_16%,transparent)]',
  'text-[color-mix(in_srgb,var(--tint),rgb(var(--foreground))_45%)]',
);
const tintStyle = (index: number) => ({ '--tint': periodTint(index) }) as CSSProperties;

/** Which months of the last time are sold at which price. */
export function CoverageTimeline({ periods }: { periods: readonly ResellerPeriod[] }) {
  const { t } = useTranslation('bills');
  const shortMonth = useShortMonth();
  const current = useCurrentMonth();
  const months = monthWindow(current, WINDOW);
  const gaps = uncovered(months, current, periods);
  // The middle of the month is in it, whatever the time zone makes of its edges.
  const monthLabel = (month: string) => shortMonth(`${month}-15`);
  return (
    <div className="flex flex-col gap-3">
      <div className="overflow-x-auto">
        <div className="min-w-[560px]">
          <div className="relative flex flex-col gap-1 py-1">
            <div aria-hidden className={cn(columns, 'absolute inset-0')}>
              {months.map(month => (
                <span key={month} className="border-l border-rule last:border-r" />
              ))}
            </div>
            {periods.map((period, index) => (
              <PeriodBar key={period.id} period={period} index={index} months={months} />
            ))}
          </div>
          <div className={cn(columns, 'mt-1')}>
            {months.map(month => {
              const period = periodFor(month, periods);
              const isLate = gaps.midMonth.some(note => note.month === month);
              return (
                <div key={month} className="px-0.5">
                  <div
                    style={period && tintStyle(periods.indexOf(period))}
                    className={cn(
                      'tnum flex h-8 items-center justify-center rounded-control border text-caption font-medium',
                      period ? tinted : 'border-dashed border-border text-muted-foreground',
                      isLate && 'border-warning/60 text-warning-ink',
                      month === current && 'ring-2 ring-brand/70',
                    )}
                  >
                    {period ? factorText(period) : t('reseller.periods.actual')}
                  </div>
                  <div
                    className={cn(
                      'mt-1.5 text-center text-caption',
                      month === current ? 'font-medium' : 'text-muted-foreground',
                    )}
                  >
                    {monthLabel(month)}
                  </div>
                </div>
              );
            })}
          </div>
        </div>
      </div>
      {gaps.months.length > 0 && (
        <p className="flex items-start gap-2 text-caption text-warning-ink">
          <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
          <span>
            {[
              t('reseller.periods.uncovered', { months: gaps.months.map(monthLabel).join(', ') }),
              ...gaps.midMonth.map(({ month, start }) =>
                t('reseller.periods.midMonth', { month: monthLabel(month), date: start }),
              ),
            ].join(' ')}
          </span>
        </p>
      )}
    </div>
  );
}

interface PeriodBarProps {
  period: ResellerPeriod;
  index: number;
  months: readonly string[];
}

function PeriodBar({ period, index, months }: PeriodBarProps) {
  const span = barSpan(period, months);
  if (!span) return null;
  const { start, end } = period.duration;
  const factor = factorText(period);
  return (
    <div className="relative h-6 overflow-hidden">
      <div
        title={`${factor} · ${start} → ${end}`}
        className={cn(
          'tnum absolute inset-y-0 truncate rounded-[5px] border px-1.5 text-[11px] leading-[22px]',
          period.enabled ? tinted : 'border-dashed border-border bg-card text-muted-foreground',
          span.clipped && 'rounded-r-none',
        )}
        style={{ ...tintStyle(index), left: `${span.left * 100}%`, width: `${span.width * 100}%` }}
      >
        {`${factor} · ${start.slice(5)} → ${span.clipped ? '' : end.slice(5)}`.trim()}
      </div>
    </div>
  );
}
