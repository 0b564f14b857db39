import { CirclePlus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { normalizeSearchQuery } from './normalizeSearchQuery.ts';
import { PickerList, moveWithArrows, PickerRow, SearchField, TickBox } from './pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { toggled } from './toggled.ts';
import { withChosen } from './withChosen.ts';

export interface FacetOption {
  value: string;
  label: ReactNode;
  /** For the search and for the closed filter. */
  text: string;
  count?: number;
}

export interface FacetedFilterProps {
  label: ReactNode;
  values: readonly string[];
  options: readonly FacetOption[];
  onChange: (values: string[]) => void;
  className?: string;
}

const MOST_CHIPS = 2;
/** With more options than this a search field stands above them. */
const SEARCH_THRESHOLD = 6;

/** Ticks the values of one column or attribute from a toolbar. */
export function FacetedFilter({ label, values, options: given, onChange, className }: FacetedFilterProps) {
  const { t } = useTranslation('common');
  const [search, setSearch] = useState('');
  const options = withChosen(given, values, value => ({ value, label: value, text: value }));
  const query = normalizeSearchQuery(search);
  const matching = options.filter(option => option.text.toLowerCase().includes(query));
  const chips =
    values.length > MOST_CHIPS
      ? [{ key: '', text: t('faceted.selected', { count: values.length }) }]
      : values.map(key => ({ key, text: options.find(option => option.value === key)?.text ?? key }));
  return (
    <Popover>
      <PopoverTrigger
        className={cn(
          'inline-flex h-9 max-w-full items-center gap-2 rounded-control border px-3 text-body font-medium',
          'transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent',
          chips.length === 0 ? 'border-dashed border-border text-muted-on-shell' : 'border-brand/40 bg-brand/8',
          className,
        )}
      >
        <CirclePlus aria-hidden className="size-4 shrink-0" />
        <span className="shrink-0">{label}</span>
        {chips.length > 0 && (
          <>
            <span aria-hidden className="h-4 w-px shrink-0 bg-border" />
            {chips.map(chip => (
              <span key={chip.key} className="max-w-32 truncate rounded bg-brand/14 px-1.5 text-caption font-medium">
                {chip.text}
              </span>
            ))}
          </>
        )}
      </PopoverTrigger>
      <PopoverContent className="flex w-60 flex-col" onKeyDown={moveWithArrows}>
        {options.length > SEARCH_THRESHOLD && (
          <div className="flex shrink-0 border-b border-rule">
            <SearchField
              value={search}
              onChange={event => setSearch(event.target.value)}
              placeholder={t('faceted.search')}
            />
          </div>
        )}
        {matching.length === 0 ? (
          <div className="px-3 py-4 text-center text-muted-foreground">{t('faceted.noOptions')}</div>
        ) : (
          <PickerList items={matching} rowHeight={32} className="max-h-60 min-h-0">
            {option => {
              const ticked = values.includes(option.value);
              return (
                <PickerRow
                  key={option.value}
                  aria-pressed={ticked}
                  onClick={() => onChange(toggled(values, option.value))}
                >
                  <TickBox ticked={ticked} />
                  <span className="min-w-0 flex-1 truncate">{option.label}</span>
                  {typeof option.count === 'number' && (
                    <span className="tnum shrink-0 text-caption text-muted-foreground">{option.count}</span>
                  )}
                </PickerRow>
              );
            }}
          </PickerList>
        )}
        {values.length > 0 && (
          <div className="shrink-0 border-t border-rule p-1">
            <PickerRow className="justify-center text-muted-foreground" onClick={() => onChange([])}>
              {t('faceted.clearFilter')}
            </PickerRow>
          </div>
        )}
      </PopoverContent>
    </Popover>
  );
}
