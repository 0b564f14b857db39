import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  CalendarFooter,
  CalendarHeader,
  CalendarTrigger,
  type CellMark,
  FooterButton,
  MonthGrid,
} from '#page/components/calendarParts.tsx';
import { monthIndexOf, monthOfIndex, monthLabel, monthText, parseMonth } from '#page/components/dateLabels.ts';
import { Popover, PopoverContent } from '#page/components/Popover.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';

interface TwoYearPickerProps {
  /** Months as YYYY-MM. */
  start: string;
  end: string;
  /** The earlier month comes first. */
  onChange: (start: string, end: string) => void;
  ariaLabel: string;
}

export function indexOfMonth(value: string): number {
  const { year, month } = parseMonth(value)!;
  return monthIndexOf(year, month);
}

/** A range of months, chosen over two years at once: a period often crosses the turn of the year. */
export function TwoYearPicker({ start, end, onChange, ariaLabel }: TwoYearPickerProps) {
  const { t, i18n } = useTranslation('sync');
  const [open, setOpen] = useState(false);
  const [year, setYear] = useState(0);
  const [first, setFirst] = useState<number | null>(null);
  const [hovered, setHovered] = useState<number | null>(null);
  const now = indexOfMonth(useCurrentMonth());

  const openChanged = (next: boolean) => {
    setFirst(null);
    setHovered(null);
    setYear(monthOfIndex(indexOfMonth(start)).year);
    setOpen(next);
  };
  const finish = (one: number, other: number) => {
    onChange(monthText(monthOfIndex(Math.min(one, other))), monthText(monthOfIndex(Math.max(one, other))));
    openChanged(false);
  };
  const one = first ?? indexOfMonth(start);
  const other = first === null ? indexOfMonth(end) : (hovered ?? first);
  const markOf = (index: number): CellMark => {
    if (index === one || index === other) return 'chosen';
    if (Math.min(one, other) < index && index < Math.max(one, other)) return 'between';
    return index === now ? 'current' : 'none';
  };
  const labelOf = (value: string) => monthLabel(value, i18n.language);
  const presets = [
    { label: t('range.thisMonth'), from: now },
    { label: t('range.last3'), from: now - 2 },
    { label: t('range.last6'), from: now - 5 },
    { label: t('range.ytd'), from: monthIndexOf(monthOfIndex(now).year, 1) },
  ];
  return (
    <Popover open={open} onOpenChange={openChanged}>
      <CalendarTrigger label={`${labelOf(start)} – ${labelOf(end)}`} filled aria-label={ariaLabel} />
      <PopoverContent align="end" className="w-[480px] max-w-[calc(100vw-16px)] p-3">
        <div className="mb-2 flex flex-wrap gap-1 border-b border-rule pb-2">
          {presets.map(({ label, from }) => (
            <FooterButton key={label} className="flex-auto bg-secondary" onClick={() => finish(from, now)}>
              {label}
            </FooterButton>
          ))}
        </div>
        <CalendarHeader
          title={`${year} – ${year + 1}`}
          previous={t('range.prevYear')}
          next={t('range.nextYear')}
          onStep={step => setYear(year + step)}
        />
        <div className="grid grid-cols-2 gap-4">
          {[year, year + 1].map(shown => (
            <fieldset key={shown} onPointerLeave={() => setHovered(null)}>
              <legend className="tnum mb-1 px-1 text-caption text-muted-foreground">{shown}</legend>
              <MonthGrid
                markOf={month => markOf(monthIndexOf(shown, month))}
                onHover={month => setHovered(monthIndexOf(shown, month))}
                onPick={month => {
                  const index = monthIndexOf(shown, month);
                  if (first === null) setFirst(index);
                  else finish(first, index);
                }}
              />
            </fieldset>
          ))}
        </div>
        <CalendarFooter>
          <span aria-live="polite" className="px-1 text-caption text-muted-foreground">
            {t(first === null ? 'range.pickStart' : 'range.pickEnd')}
          </span>
        </CalendarFooter>
      </PopoverContent>
    </Popover>
  );
}
