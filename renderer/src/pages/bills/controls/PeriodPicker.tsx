import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { parsePeriod, type PeriodKey, stepPeriod, today } from '#common/period.ts';
import { cn } from '#page/components/classNames.ts';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { PeriodPanel } from './PeriodPanel.tsx';
import { usePeriodLabel } from './usePeriodLabel.ts';

interface PeriodPickerProps {
  value: PeriodKey;
  onChange: (key: PeriodKey) => void;
  /** Names the periods that the view compares with. */
  compare?: boolean;
  compact?: boolean;
  className?: string;
}

const stepButton = cn(
  'grid size-7 shrink-0 place-items-center rounded-full text-muted-foreground transition-colors duration-150',
  'hover:bg-accent hover:text-foreground disabled:pointer-events-none disabled:opacity-35 [&_svg]:size-4',
);

/** Chooses the time that a view shows. */
export function PeriodPicker({ value, onChange, compare = false, compact = false, className }: PeriodPickerProps) {
  const { t } = useTranslation('bills');
  const labelOf = usePeriodLabel();
  const [open, setOpen] = useState(false);
  const label = labelOf(value);
  const back = stepPeriod(value, -1);
  const forward = nextPeriod(value);
  return (
    <div className={cn('flex min-w-0 items-center gap-1', className)}>
      <button
        type="button"
        title={t('billOverview.period.back')}
        aria-label={t('billOverview.period.back')}
        disabled={!back}
        className={stepButton}
        onClick={() => back && onChange(back)}
      >
        <ChevronLeft aria-hidden />
      </button>
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger
          title={label}
          className={cn(
            'tnum h-9 truncate rounded-control bg-secondary px-3 text-center font-medium transition-colors duration-150',
            'hover:bg-accent data-[state=open]:bg-accent',
            compact ? 'max-w-40 min-w-28 px-2' : 'min-w-0 flex-1 sm:min-w-[200px]',
          )}
        >
          {label}
        </PopoverTrigger>
        <PopoverContent
          className="max-h-[min(640px,85vh,var(--radix-popover-content-available-height))] w-[640px] max-w-[calc(100vw-32px)] overflow-y-auto"
          onOpenAutoFocus={event => event.preventDefault()}
        >
          <PeriodPanel
            value={value}
            compare={compare}
            onPick={key => {
              setOpen(false);
              onChange(parsePeriod(key).key);
            }}
          />
        </PopoverContent>
      </Popover>
      <button
        type="button"
        title={t('billOverview.period.forward')}
        aria-label={t('billOverview.period.forward')}
        disabled={!forward}
        className={stepButton}
        onClick={() => forward && onChange(forward)}
      >
        <ChevronRight aria-hidden />
      </button>
    </div>
  );
}

/** The next period, unless it lies in the future; a range must have ended. */
function nextPeriod(value: PeriodKey): PeriodKey | null {
  const next = stepPeriod(value, 1);
  if (!next) return null;
  const { start, end } = parsePeriod(next);
  return (parsePeriod(value).kind === 'range' ? end : start) > today() ? null : next;
}
