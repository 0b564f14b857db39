import { Check, ChevronDown, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NamedUnit } from '#common/namedUnits.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { PathName } from '#page/components/PathName.tsx';
import { moveWithArrows, PickerRow, takesMarked } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { UnitDot } from '../shares/UnitDot.tsx';
import { unitColor } from '../units.ts';

interface UnitFilterProps {
  units: readonly NamedUnit[];
  value: string;
  onChange: (unitId: string) => void;
  /** Rows of each cost centre. */
  counts?: Record<string, number> | undefined;
}

/** Leaves the rows that one cost centre has a share in. */
export function UnitFilter({ units, value, onChange, counts }: UnitFilterProps) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const [search, setSearch] = useState('');
  const query = search.trim().toLowerCase();
  const chosen = units.find(({ id }) => id === value);
  const sorted = units
    .filter(unit => unit.name.toLowerCase().includes(query))
    .toSorted((one, other) => one.name.localeCompare(other.name));
  const toggle = (next: boolean) => {
    setOpen(next);
    if (!next) setSearch('');
  };
  return (
    <Popover open={open} onOpenChange={toggle}>
      <span className="flex items-center">
        <PopoverTrigger className="flex h-8 max-w-56 items-center gap-1.5 rounded-control px-2 transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent">
          {value ? (
            <>
              <UnitDot color={unitColor(units, value)} />
              <PathName name={chosen?.shortName ?? value} title={chosen?.name ?? value} className="font-medium" />
            </>
          ) : (
            <>
              <span className="truncate text-muted-foreground">{t('allocation.edit.allocateTo')}</span>
              <span className="font-medium">{t('allocation.edit.all')}</span>
              <ChevronDown aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
            </>
          )}
        </PopoverTrigger>
        {value && (
          <IconButton label={t('allocation.edit.clearFilter')} className="size-6" onClick={() => onChange('')}>
            <X aria-hidden />
          </IconButton>
        )}
      </span>
      <PopoverContent className="flex w-72 flex-col" onKeyDown={moveWithArrows}>
        <div className="p-1.5 pb-0">
          <Input
            {...takesMarked}
            value={search}
            aria-label={t('allocation.edit.searchUnits')}
            placeholder={t('allocation.edit.searchUnits')}
            className="h-8"
            onChange={event => setSearch(event.target.value)}
          />
        </div>
        <div className="max-h-72 overflow-y-auto p-1.5">
          {sorted.length === 0 && (
            <p className="px-2 py-3 text-center text-muted-foreground">
              {t(query ? 'common:select.noMatch' : 'allocation.edit.noUnits')}
            </p>
          )}
          {sorted.map((unit, place) => {
            const path = unit.name.split('/');
            const depth = query ? 0 : path.length - 1;
            return (
              <PickerRow
                key={unit.id}
                marked={query !== '' && place === 0}
                className={cn('gap-2', unit.id === value && 'bg-selected')}
                style={{ paddingLeft: 8 + 16 * depth }}
                onClick={() => {
                  toggle(false);
                  onChange(unit.id);
                }}
              >
                {depth > 0 && <span aria-hidden className="-mr-1 h-px w-2 shrink-0 bg-border" />}
                <UnitDot color={unitColor(units, unit.id)} />
                <PathName name={query ? unit.name : path.at(-1)!} title={unit.name} className="flex-1" />
                {counts && (
                  <span className="tnum shrink-0 text-caption text-muted-foreground">{counts[unit.id] || '—'}</span>
                )}
                {unit.id === value && <Check aria-hidden className="size-3.5 shrink-0 text-brand" />}
              </PickerRow>
            );
          })}
        </div>
      </PopoverContent>
    </Popover>
  );
}
