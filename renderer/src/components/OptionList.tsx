/*
 * Draws the already filtered options as a list of rows with tick boxes, or a message when the
 * filter leaves none. It holds no selection itself: a click computes a new list of values and
 * hands it to the parent, which must pass the result back for the tick to change.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { PickerList, PickerRow, TickBox } from './pickerParts.tsx';
import { toggled } from './toggled.ts';

export interface MultiSelectOption {
  value: string;
  label: ReactNode;
  searchText?: string;
}

interface OptionListProps {
  /** The options to show. */
  filtered: readonly MultiSelectOption[];
  /**
   * Must hold the same values as `values`: this one answers quickly whether a row is ticked, while
   * the list is what a click changes and reports.
   */
  selectedSet: ReadonlySet<string>;
  values: readonly string[];
  onChange: (values: string[]) => void;
  /** In pixels. */
  maxHeight?: number;
}

export function OptionList({ filtered, selectedSet, values, onChange, maxHeight = 224 }: OptionListProps) {
  const { t } = useTranslation('common');
  if (filtered.length === 0) {
    return <div className="px-3 py-4 text-center text-muted-foreground">{t('select.noMatch')}</div>;
  }
  return (
    <PickerList
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- the native lists can't show rich labels
      role="listbox"
      aria-multiselectable
      items={filtered}
      rowHeight={32}
      className="min-h-0"
      style={{ maxHeight }}
    >
      {option => {
        const ticked = selectedSet.has(option.value);
        return (
          <PickerRow
            key={option.value}
            // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
            role="option"
            aria-selected={ticked}
            onClick={() => onChange(toggled(values, option.value))}
          >
            <TickBox ticked={ticked} />
            <span className="min-w-0 flex-1 truncate">{option.label}</span>
          </PickerRow>
        );
      }}
    </PickerList>
  );
}
