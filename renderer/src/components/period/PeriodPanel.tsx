/*
 * Lays out the open picker: a header on the value, presets at the side, and either a grid for the
 * chosen tab or the form for custom dates. The value is read once into local state for the tab,
 * the month in view and the custom range; moving about changes that state alone. A choice leaves
 * through `onPick`, whichever part it comes from. `custom` overrides the tab: while it is set, no
 * tab looks pressed and the navigator is hidden.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { parse, parsePeriod, type PeriodKey, shiftMonth } from '#common/period.ts';
import { cn } from '../classNames.ts';
import { IconButton } from '../IconButton.tsx';
import { CustomRange } from './CustomRange.tsx';
import { MonthCells, Now, QuarterCells, YearCells } from './PeriodCells.tsx';
import { PeriodPresets } from './PeriodPresets.tsx';
import { PeriodWeeks } from './PeriodWeeks.tsx';
import { usePeriodLabel } from './usePeriodLabel.ts';
import { usePeriodSubtitle } from './usePeriodSubtitle.ts';
import { useCurrentMonth, useToday } from '../useToday.ts';

const TABS = ['day', 'week', 'month', 'quarter', 'year'] as const;
type Tab = (typeof TABS)[number];

/**
 * The last part of each tab's translation key under `billOverview.period`.
 */
const TAB_KEY: Record<Tab, string> = {
  day: 'gDay',
  week: 'gWeek',
  month: 'gMonth',
  quarter: 'gQuarter',
  year: 'gYear',
};

interface PeriodPanelProps {
  value: PeriodKey;
  compare: boolean;
  onPick: (key: PeriodKey) => void;
}

/** The open period picker. It starts anew from the value each time. */
export function PeriodPanel({ value, compare, onPick }: PeriodPanelProps) {
  const { t, i18n } = useTranslation('bills');
  const labelOf = usePeriodLabel();
  const subtitle = usePeriodSubtitle(value, compare);
  const { kind, start, end } = parsePeriod(value);

  // A rolling period or a range has no tab of its own, so the month tab waits behind it.
  const [tab, setTab] = useState<Tab>(() => TABS.find(each => each === kind) ?? 'month');
  const [custom, setCustom] = useState(kind === 'range');
  // Days and weeks open at the month they start in: 2025-W18 runs from 04-28 to 05-04 and shows
  // April. Longer periods open at their last month, so a range across New Year shows the later
  // year.
  const [month, setMonth] = useState(() => (kind === 'day' || kind === 'week' ? start : end).slice(0, 7));
  const now = useToday();
  // A running period is cut off at today: on 2025-05-20 the month 2025-05 offers 05-01 to 05-20 as
  // custom dates.
  const [range, setRange] = useState({ from: start, to: end < now ? end : now });

  // Follows the language of the app, which may differ from that of the system.
  const weekday = new Intl.DateTimeFormat(i18n.language, { weekday: 'short' });
  const title = kind === 'day' ? `${labelOf(value)} · ${weekday.format(parse(start))}` : labelOf(value);
  // Nothing after the current month is on offer, so there is nothing to see there.
  const view = month < now ? month : now.slice(0, 7);
  return (
    <>
      <header className="border-b border-rule px-4 py-2.5">
        <div className="font-semibold">{title}</div>
        <div className="tnum text-caption text-muted-foreground">{subtitle}</div>
      </header>
      <div className="sm:flex">
        <PeriodPresets value={value} custom={custom} onPick={onPick} onCustom={() => setCustom(true)} />
        <div className="min-w-0 flex-1 p-3">
          <div className="mb-3 flex flex-wrap items-center justify-between gap-2">
            <div className="flex rounded-control bg-secondary p-0.5">
              {TABS.map(each => (
                <button
                  key={each}
                  type="button"
                  aria-pressed={each === tab && !custom}
                  className={cn(
                    'h-6 rounded-[5px] px-2 text-caption font-medium text-muted-on-shell hover:text-foreground',
                    each === tab && !custom && 'bg-card text-foreground ring-1 ring-border',
                  )}
                  onClick={() => {
                    // Both are needed: without the second, the form for custom dates would stay in
                    // place of the tab's grid. The month in view is kept, so changing tabs doesn't
                    // lose the place.
                    setTab(each);
                    setCustom(false);
                  }}
                >
                  {t(`billOverview.period.${TAB_KEY[each]}`)}
                </button>
              ))}
            </div>
            {!custom && tab !== 'year' && (
              <Navigator byYear={tab !== 'day' && tab !== 'week'} month={view} onChange={setMonth} />
            )}
          </div>
          {custom ? (
            <CustomRange from={range.from} to={range.to} onChange={setRange} onApply={onPick} />
          ) : (
            <>
              {(tab === 'day' || tab === 'week') && <PeriodWeeks month={view} by={tab} value={value} onPick={onPick} />}
              {tab === 'month' && <MonthCells year={view.slice(0, 4)} value={value} onPick={onPick} />}
              {tab === 'quarter' && <QuarterCells year={view.slice(0, 4)} value={value} onPick={onPick} />}
              {tab === 'year' && <YearCells value={value} onPick={onPick} />}
              <p className="mt-3 flex items-center gap-1.5 text-[11px] text-muted-foreground">
                <Now />
                {tab === 'day' || tab === 'week' ? t('billOverview.period.today') : t('billOverview.period.current')}
              </p>
            </>
          )}
        </div>
      </div>
    </>
  );
}

interface NavigatorProps {
  /** Steps through years in place of months. */
  byYear: boolean;
  month: string;
  onChange: (month: string) => void;
}

/**
 * Steps the month in view. It keeps no state and gets the month already limited to the current
 * one, so a step back counts from what is on the screen.
 */
function Navigator({ byYear, month, onChange }: NavigatorProps) {
  const { t } = useTranslation('bills');
  const labelOf = usePeriodLabel();
  const now = useCurrentMonth();
  // By year just the years are compared, so in 2025-05 one can still go forward from 2024-08. That
  // step yields 2025-08, which the panel then shows as 2025-05.
  const last = byYear ? month.slice(0, 4) >= now.slice(0, 4) : month >= now;
  // `shiftMonth` takes a full date, so the first of the month is added for it and the day is cut
  // off again. A year is twelve months: 2025-03 goes back to 2024-03.
  const step = (by: number) => onChange(shiftMonth(`${month}-01`, byYear ? by * 12 : by).slice(0, 7));
  return (
    <div className="flex items-center gap-1">
      <IconButton label={t('billOverview.period.back')} className="size-6" onClick={() => step(-1)}>
        <ChevronLeft aria-hidden />
      </IconButton>
      <span aria-live="polite" className="tnum min-w-16 text-center text-caption font-medium">
        {byYear ? month.slice(0, 4) : labelOf(month)}
      </span>
      <IconButton label={t('billOverview.period.forward')} disabled={last} className="size-6" onClick={() => step(1)}>
        <ChevronRight aria-hidden />
      </IconButton>
    </div>
  );
}
