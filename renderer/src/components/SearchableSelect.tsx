/*
 * A picker with a search field above its list, built on the popover. The parent owns the chosen
 * value, while the open state and the search text live here. Typing narrows the options, and one
 * of them is marked for Enter; a click and Enter both end in `choose`, which reports the value and
 * closes the panel.
 */
import { Check } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { normalizeSearchQuery } from './normalizeSearchQuery.ts';
import {
  PickerList,
  moveWithArrows,
  PickerChevron,
  PickerRow,
  pickerPanel,
  pickerTrigger,
  SearchField,
} from './pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';

/**
 * Values should be unique within a list: they serve as React keys, and the first option with the
 * chosen value counts as the current one.
 */
export interface SearchableSelectOption {
  value: string;
  label: ReactNode;
  /** Shown in the closed picker in place of the label. */
  triggerLabel?: ReactNode;
  /** In lower case: everything that the user may type to find it. */
  searchText: string;
}

export interface SearchableSelectProps {
  /**
   * Null, undefined or a value that no option carries shows the placeholder.
   */
  value: string | null | undefined;
  onChange: (value: string) => void;
  options: readonly SearchableSelectOption[];
  placeholder?: string;
  searchPlaceholder?: string;
  /** Stands in place of the list while there are no options at all. */
  none?: ReactNode;
  disabled?: boolean;
  className?: string;
  /** Of the open list, in pixels. */
  menuMinWidth?: number;
  ariaLabel?: string;
  id?: string;
}

/** One value out of a long list. */
export function SearchableSelect({
  value,
  onChange,
  options,
  placeholder,
  searchPlaceholder,
  none,
  disabled = false,
  className,
  menuMinWidth = 0,
  ariaLabel,
  id,
}: SearchableSelectProps) {
  const { t } = useTranslation('common');
  // With an `ariaLabel`, a screen reader would announce that in place of the button's text. This
  // id lets the chosen text be read as its description.
  const chosenText = useId();
  const [open, setOpen] = useState(false);
  const [search, setSearch] = useState('');
  const current = options.find(option => option.value === value);
  const query = normalizeSearchQuery(search);
  // A closed picker filters nothing, which spares the work for long lists. An empty query is part
  // of every text, so opening without a search shows all options.
  const matching = open ? options.filter(option => option.searchText.includes(query)) : [];

  // What Enter takes while the user types.
  const marked = query || !current ? matching[0] : current;

  const choose = (option: SearchableSelectOption) => {
    // Picking the current option again just closes the panel, so `onChange` stands for a real
    // change.
    if (option !== current) onChange(option.value);
    setOpen(false);
    // Cleared so that the next opening starts with the whole list.
    setSearch('');
  };
  const takeMarked = (event: KeyboardEvent) => {
    // While an input method is composing, Enter confirms the composed characters and must not pick
    // an option.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || !marked) return;
    // Enter is used up by the choice and should have no default effect besides.
    event.preventDefault();
    choose(marked);
  };
  return (
    <div className={cn('min-w-0', className)}>
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger
          id={id}
          disabled={disabled}
          aria-label={ariaLabel}
          aria-describedby={ariaLabel && chosenText}
          className={pickerTrigger}
        >
          <span id={chosenText} className={cn('min-w-0 truncate', !current && 'text-muted-on-shell')}>
            {current ? (current.triggerLabel ?? current.label) : (placeholder ?? t('select.placeholder'))}
          </span>
          <PickerChevron />
        </PopoverTrigger>
        <PopoverContent
          className={cn(pickerPanel, 'group/picker flex flex-col')}
          style={{ minWidth: `min(${menuMinWidth}px, calc(100vw - 16px))` }}
          onKeyDown={moveWithArrows}
        >
          <div className="flex shrink-0 border-b border-rule">
            <SearchField
              value={search}
              onChange={event => setSearch(event.target.value)}
              onKeyDown={takeMarked}
              placeholder={searchPlaceholder ?? t('select.search')}
            />
          </div>
          {matching.length === 0 ? (
            <div className="px-3 py-4 text-center text-muted-foreground">
              {(options.length === 0 && none) || t('select.noMatch')}
            </div>
          ) : (
            <PickerList items={matching} rowHeight={32} className="max-h-56 min-h-0">
              {option => (
                <PickerRow
                  key={option.value}
                  aria-current={option === current || undefined}
                  className={cn(option === marked && 'group-has-[input:focus]/picker:bg-accent')}
                  onClick={() => choose(option)}
                >
                  <span className="min-w-0 flex-1 wrap-anywhere">{option.label}</span>
                  {option === current && <Check aria-hidden className="size-4 shrink-0 text-brand" />}
                </PickerRow>
              )}
            </PickerList>
          )}
        </PopoverContent>
      </Popover>
    </div>
  );
}
