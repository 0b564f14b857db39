/*
 * Shows the chosen period as a button between two arrows. The arrows step to the neighbouring
 * period, and the button opens the panel with everything else. The value belongs to the parent:
 * each choice goes out through `onChange`, and the label and both neighbours are worked out again
 * from the value that comes back. The one state kept here is whether the panel is open.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { parsePeriod, type PeriodKey, stepPeriod } from '#common/period.ts';
import { cn } from '../classNames.ts';
import { IconButton } from '../IconButton.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '../Popover.tsx';
import { PeriodPanel } from './PeriodPanel.tsx';
import { usePeriodLabel } from './usePeriodLabel.ts';
import { useToday } from '../useToday.ts';

interface PeriodPickerProps {
  value: PeriodKey;
  onChange: (key: PeriodKey) => void;
  /** Names the periods that the view compares with. */
  compare?: boolean;
  /**
   * Takes less width, and doesn't let the label grow to fill the row.
   */
  compact?: boolean;
  className?: string;
}

/** Chooses the time that a view shows. */
export function PeriodPicker({ value, onChange, compare = false, compact = false, className }: PeriodPickerProps) {
  const { t } = useTranslation('bills');
  const labelOf = usePeriodLabel();
  // Held here, not in the popover, so that a pick in the panel can close it.
  const [open, setOpen] = useState(false);
  const label = labelOf(value);
  // Null if the period can't be stepped, as with `last-30d`; the arrow is then disabled.
  const back = stepPeriod(value, -1);
  const forward = nextPeriod(value, useToday());
  return (
    <div className={cn('flex min-w-0 items-center gap-1', className)}>
      <IconButton
        label={t('billOverview.period.back')}
        disabled={!back}
        className="rounded-full"
        onClick={() => back && onChange(back)}
      >
        <ChevronLeft aria-hidden />
      </IconButton>
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger
          title={label}
          className={cn(
            'tnum h-9 truncate rounded-control bg-secondary px-3 text-center font-medium transition-colors duration-150',
            'hover:bg-accent data-[state=open]:bg-accent',
            compact ? 'max-w-56 min-w-28 px-2' : 'min-w-0 flex-1 sm:min-w-[200px]',
          )}
        >
          {label}
        </PopoverTrigger>
        <PopoverContent
          aria-label={label}
          className="max-h-[min(640px,85vh,var(--radix-popover-content-available-height))] w-[640px] max-w-[calc(100vw-32px)] overflow-y-auto"
          onOpenAutoFocus={event => event.preventDefault()}
        >
          <PeriodPanel
            value={value}
            compare={compare}
            onPick={key => {
              setOpen(false);
              // Normalises the key, so that custom dates which cover a whole month, as
              // 2025-04-01~2025-04-30, are reported as 2025-04.
              onChange(parsePeriod(key).key);
            }}
          />
        </PopoverContent>
      </Popover>
      <IconButton
        label={t('billOverview.period.forward')}
        disabled={!forward}
        className="rounded-full"
        onClick={() => forward && onChange(forward)}
      >
        <ChevronRight aria-hidden />
      </IconButton>
    </div>
  );
}

/** The next period, unless it lies in the future; a range must have ended. */
function nextPeriod(value: PeriodKey, today: string): PeriodKey | null {
  const next = stepPeriod(value, 1);
  if (!next) return null;
  const { start, end } = parsePeriod(next);
  // On 2025-05-20 the month after 2025-04 is offered, since May has begun. After
  // 2025-05-01~2025-05-10 comes a range that ends today, which will do; the one after that would
  // end on 05-30 and gives null.
  return (parsePeriod(value).kind === 'range' ? end : start) > today ? null : next;
}
