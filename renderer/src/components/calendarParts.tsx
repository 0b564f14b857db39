import { CalendarDays, ChevronLeft, ChevronRight } from 'lucide-react';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { pad } from '#common/period.ts';
import { cn } from './classNames.ts';
import {
  dayLabel,
  daysInMonth,
  leadingBlanks,
  monthShort,
  monthText,
  weekdayLabels,
  type YearMonth,
} from './dateLabels.ts';
import { IconButton } from './IconButton.tsx';
import { pickerTrigger } from './pickerParts.tsx';
import { PopoverTrigger } from './Popover.tsx';

// The parts that the month and day pickers share.

export type CellMark = 'chosen' | 'between' | 'current' | 'none';

export function CalendarTrigger({
  label,
  filled,
  className,
  ...props
}: Omit<ComponentProps<typeof PopoverTrigger>, 'children'> & { label: string; filled: boolean }) {
  const chosenText = useId();
  return (
    <PopoverTrigger
      aria-describedby={props['aria-label'] && chosenText}
      className={cn(pickerTrigger, 'min-h-9', className)}
      {...props}
    >
      <span id={chosenText} className={cn('tnum min-w-0 flex-1 truncate', !filled && 'text-muted-on-shell')}>
        {label}
      </span>
      <CalendarDays aria-hidden className="size-4 shrink-0 text-muted-on-shell" />
    </PopoverTrigger>
  );
}

interface CalendarHeaderProps {
  title: ReactNode;
  previous: string;
  next: string;
  onStep: (step: 1 | -1) => void;
}

export function CalendarHeader({ title, previous, next, onStep }: CalendarHeaderProps) {
  return (
    <div className="mb-2 flex items-center justify-between">
      <IconButton label={previous} onClick={() => onStep(-1)}>
        <ChevronLeft aria-hidden />
      </IconButton>
      <span aria-live="polite" className="tnum font-semibold">
        {title}
      </span>
      <IconButton label={next} onClick={() => onStep(1)}>
        <ChevronRight aria-hidden />
      </IconButton>
    </div>
  );
}

const marks: Record<CellMark, string> = {
  chosen: 'bg-brand font-medium text-brand-foreground hover:bg-brand',
  between: 'bg-brand/16',
  current: 'ring-1 ring-muted-foreground/60 ring-inset',
  none: '',
};

export function CalendarCell({ mark, className, ...props }: ComponentProps<'button'> & { mark: CellMark }) {
  return (
    <button
      type="button"
      aria-pressed={mark === 'chosen'}
      aria-current={mark === 'current' ? 'date' : undefined}
      className={cn('tnum h-8 rounded-control text-center hover:bg-accent', marks[mark], className)}
      {...props}
    />
  );
}

interface MonthGridProps {
  markOf: (month: number) => CellMark;
  onPick: (month: number) => void;
  onHover?: (month: number) => void;
}

const MONTHS = Array.from({ length: 12 }, (_, index) => index + 1);

export function MonthGrid({ markOf, onPick, onHover }: MonthGridProps) {
  const { i18n } = useTranslation('common');
  return (
    <div className="grid grid-cols-4 gap-1">
      {MONTHS.map(month => (
        <CalendarCell
          key={month}
          mark={markOf(month)}
          className="h-9"
          onPointerEnter={() => onHover?.(month)}
          onClick={() => onPick(month)}
        >
          {monthShort(month, i18n.language)}
        </CalendarCell>
      ))}
    </div>
  );
}

interface DayGridProps {
  month: YearMonth;
  /** Days are YYYY-MM-DD. */
  markOf: (day: string) => CellMark;
  onPick: (day: string) => void;
}

export function DayGrid({ month: { year, month }, markOf, onPick }: DayGridProps) {
  const { i18n } = useTranslation('common');
  return (
    <div className="grid grid-cols-7 gap-0.5">
      {weekdayLabels(i18n.language).map(weekday => (
        <span key={weekday} className="pb-1 text-center text-[11px] text-muted-foreground">
          {weekday}
        </span>
      ))}
      {Array.from({ length: daysInMonth(year, month) }, (_, index) => {
        const day = index + 1;
        const date = `${monthText({ year, month })}-${pad(day)}`;
        return (
          <CalendarCell
            key={day}
            mark={markOf(date)}
            aria-label={dayLabel(year, month, day, i18n.language)}
            style={day === 1 ? { gridColumnStart: leadingBlanks(year, month) + 1 } : undefined}
            onClick={() => onPick(date)}
          >
            {day}
          </CalendarCell>
        );
      })}
    </div>
  );
}

export function CalendarFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('mt-2 flex items-center border-t border-rule pt-2', className)} {...props} />;
}

export function FooterButton({ className, ...props }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      className={cn(
        'h-7 rounded-control px-2 text-caption font-medium text-muted-foreground hover:bg-accent hover:text-foreground',
        className,
      )}
      {...props}
    />
  );
}
