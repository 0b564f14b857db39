/*
 * Lets the user tick several values in a list, shown either in a popover behind a trigger or
 * directly in the page. Both forms share one panel with an optional search field, the filtered
 * options and a button that clears the choice. The ticked values belong to the caller, and changes
 * go out through its callback; only the search text is kept here.
 */
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { normalizeSearchQuery } from './normalizeSearchQuery.ts';
import { type MultiSelectOption, OptionList } from './OptionList.tsx';
import { moveWithArrows, PickerChevron, PickerRow, pickerPanel, pickerTrigger, SearchField } from './pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { withChosen } from './withChosen.ts';

export interface MultiSelectProps {
  values: readonly string[];
  /** In the order in which they were ticked. */
  onChange: (values: string[]) => void;
  options: readonly MultiSelectOption[];
  disabled?: boolean;
  placeholder?: string;
  ariaLabel?: string;
  variant?: 'dropdown' | 'inline';
}

/** With more options than this a search field stands above them. */
const SEARCH_THRESHOLD = 6;

/**
 * The query must come in lower case, as only the option's texts are lowered here. An empty query
 * matches every option.
 */
function matches({ value, label, searchText }: MultiSelectOption, query: string): boolean {
  // A label that is not plain text cannot be searched, so the value takes its place unless a
  // search text is given.
  const text = searchText ?? (typeof label === 'string' ? label : value);
  return text.toLowerCase().includes(query) || value.toLowerCase().includes(query);
}

/** Several values out of a list. */
export function MultiSelect({
  values,
  onChange,
  options: offered,
  disabled = false,
  placeholder,
  ariaLabel,
  variant = 'dropdown',
}: MultiSelectProps) {
  const { t } = useTranslation('common');
  // An aria-label replaces the trigger's content as its name. The chosen text is then linked as a
  // description, so that screen readers still get it.
  const chosenText = useId();
  // Held outside the popover's content, so a search outlives closing and opening the dropdown.
  const [search, setSearch] = useState('');
  const query = normalizeSearchQuery(search);
  // The callback builds an option for a chosen value that has none, with the value as its own
  // label. The search threshold counts the list that results.
  const options = withChosen(offered, values, value => ({ value, label: value }));
  const inline = variant === 'inline';
  // Clearing empties the whole choice, including ticked values that the search hides at the
  // moment.
  const panel = (
    <>
      {options.length > SEARCH_THRESHOLD && (
        <div className="flex shrink-0 border-b border-rule">
          <SearchField
            value={search}
            onChange={event => setSearch(event.target.value)}
            placeholder={t('select.search')}
            disabled={disabled}
          />
        </div>
      )}
      <OptionList
        filtered={options.filter(option => matches(option, query))}
        selectedSet={new Set(values)}
        values={values}
        onChange={onChange}
        maxHeight={inline ? 208 : 224}
      />
      {values.length > 0 && (
        <div className="shrink-0 border-t border-rule p-1">
          <PickerRow className="justify-center text-muted-foreground" onClick={() => onChange([])}>
            {t('select.clear')}
          </PickerRow>
        </div>
      )}
    </>
  );

  // A disabled fieldset disables the buttons and inputs within it; the dropdown needs only its
  // trigger disabled.
  if (inline) {
    return (
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the keys belong to the rows inside
      <fieldset
        aria-label={ariaLabel}
        disabled={disabled}
        className="flex min-w-0 flex-col overflow-hidden rounded-control border border-border disabled:opacity-60"
        onKeyDown={moveWithArrows}
      >
        {panel}
      </fieldset>
    );
  }

  // Needed for the label of a single choice. With nothing chosen, values[0] is undefined and no
  // option is found; with several, the trigger shows their count instead.
  const chosen = options.find(option => option.value === values[0]);
  return (
    <div className="min-w-0">
      <Popover>
        <PopoverTrigger
          aria-haspopup="listbox"
          aria-label={ariaLabel}
          aria-describedby={ariaLabel && chosenText}
          disabled={disabled}
          className={pickerTrigger}
        >
          <span id={chosenText} className={cn('min-w-0 truncate', values.length === 0 && 'text-muted-on-shell')}>
            {values.length === 0 && (placeholder ?? t('select.all'))}
            {values.length === 1 && (chosen?.label ?? values[0])}
            {values.length > 1 && t('select.selectedN', { count: values.length })}
          </span>
          <PickerChevron />
        </PopoverTrigger>
        <PopoverContent className={cn(pickerPanel, 'flex flex-col')} onKeyDown={moveWithArrows}>
          {panel}
        </PopoverContent>
      </Popover>
    </div>
  );
}
