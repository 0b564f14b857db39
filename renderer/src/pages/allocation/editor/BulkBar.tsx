import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UnitShare } from '#common/allocationMapping.ts';
import type { NamedUnit } from '#common/namedUnits.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { PathName } from '#page/components/PathName.tsx';
import { moveWithArrows, PickerRow } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { SplitEditor } from '../shares/SplitEditor.tsx';
import { UnitDot } from '../shares/UnitDot.tsx';
import { unitColor } from '../units.ts';

interface BulkBarProps {
  units: readonly NamedUnit[];
  count: number;
  total: number;
  canSplit: boolean;
  onAllocate: (shares: UnitShare[]) => void;
  onCancel: () => void;
}

/** So many cost centres stand in the bar itself, if it has room for them. */
const SHOWN = 8;

const whole = (unitId: string): UnitShare[] => [{ unitId, coverage: 1 }];

/** What can be done with all chosen rows at once. */
export function BulkBar({ units, count, total, canSplit, onAllocate, onCancel }: BulkBarProps) {
  const { t } = useTranslation('bills');
  const { ref, fitting } = useFitting();
  const more = units.slice(Math.min(SHOWN, fitting));
  return (
    <div className="flex max-w-full items-center gap-1 rounded-dialog border border-border bg-popover py-1.5 pr-1.5 pl-3.5 shadow-float">
      <span className="tnum shrink-0 font-semibold">{t('allocation.edit.selectedOf', { count, total })}</span>
      <span aria-hidden className="mx-1 h-5 w-px shrink-0 bg-border" />
      <span className="shrink-0 text-muted-foreground">{t('allocation.edit.setTo')}</span>
      {/* Those that find no room wrap to a line that isn't seen. */}
      <div ref={ref} className="flex h-8 min-w-0 flex-wrap overflow-hidden">
        {units.slice(0, SHOWN).map(({ id, name, shortName }, place) => (
          <Button
            key={id}
            variant="ghost"
            size="sm"
            className={cn('max-w-34 px-1.5 text-caption', place >= fitting && 'invisible')}
            onClick={() => onAllocate(whole(id))}
          >
            <UnitDot color={unitColor(units, id)} />
            <PathName name={shortName} title={name} />
          </Button>
        ))}
      </div>
      {more.length > 0 && <BulkMore units={units} more={more} onAllocate={onAllocate} />}
      <span aria-hidden className="mx-1 h-5 w-px shrink-0 bg-border" />
      {canSplit && units.length > 1 && <BulkSplit units={units} count={count} onAllocate={onAllocate} />}
      <Button variant="ghost" size="sm" className="px-2" onClick={() => onAllocate([])}>
        {t('allocation.edit.unallocated')}
      </Button>
      <Button variant="ghost" size="sm" className="px-2" onClick={onCancel}>
        {t('management.cancel')}
      </Button>
    </div>
  );
}

/** How many children stand in an element's first line. */
function useFitting() {
  const [fitting, setFitting] = useState(Infinity);
  const ref = useCallback((line: HTMLElement | null) => {
    if (!line) return undefined;
    const measure = () => {
      const places = [...line.children].map(child => (child as HTMLElement).offsetTop);
      setFitting(places.filter(top => top === places[0]).length);
    };
    measure();
    const watcher = new ResizeObserver(measure);
    watcher.observe(line);
    return () => watcher.disconnect();
  }, []);
  return { ref, fitting };
}

interface BulkMoreProps extends Pick<BulkBarProps, 'units' | 'onAllocate'> {
  more: readonly NamedUnit[];
}

function BulkMore({ units, more, onAllocate }: BulkMoreProps) {
  const [open, setOpen] = useState(false);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <Button variant="ghost" size="sm" className="tnum px-2">{`+${more.length}`}</Button>
      </PopoverTrigger>
      <PopoverContent side="top" className="max-h-72 w-64 overflow-y-auto p-1.5" onKeyDown={moveWithArrows}>
        {more.map(({ id, name }) => (
          <PickerRow
            key={id}
            onClick={() => {
              setOpen(false);
              onAllocate(whole(id));
            }}
          >
            <UnitDot color={unitColor(units, id)} />
            <PathName name={name} />
          </PickerRow>
        ))}
      </PopoverContent>
    </Popover>
  );
}

function BulkSplit({ units, count, onAllocate }: Pick<BulkBarProps, 'units' | 'count' | 'onAllocate'>) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const [dirty, setDirty] = useState(false);
  const close = () => {
    setOpen(false);
    setDirty(false);
  };
  return (
    <Popover open={open} onOpenChange={next => (next ? setOpen(true) : close())}>
      <PopoverTrigger asChild>
        <Button size="sm">{t('allocation.edit.bulkAllocate')}</Button>
      </PopoverTrigger>
      <PopoverContent
        side="top"
        align="end"
        className="flex w-[380px] max-w-[calc(100vw-16px)] flex-col"
        onOpenAutoFocus={event => event.preventDefault()}
        onInteractOutside={event => dirty && event.preventDefault()}
      >
        <SplitEditor
          units={units}
          initial={[]}
          title={t('allocation.edit.splitRows', { count })}
          onDirtyChange={setDirty}
          onCancel={close}
          onDone={shares => {
            close();
            onAllocate(shares);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
