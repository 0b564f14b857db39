/*
 * Edits the filter of a single column, with the editor picked by the column's filter variant: a
 * list of options or a numeric range. The filter value lives in the column and is read anew on
 * each render, while the search text and the choice found on opening are local. Every editor
 * stores undefined when nothing is restricted, which the clear controls rely on to know whether a
 * filter is set.
 */
import type { RowData } from '@tanstack/react-table';
import { Search } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BareButton } from '../BareButton.tsx';
import { Input } from '../Input.tsx';
import { normalizeSearchQuery } from '../normalizeSearchQuery.ts';
import { keepFromSubmitting, PickerList, TickBox } from '../pickerParts.tsx';
import { Slider } from '../Slider.tsx';
import { toggled } from '../toggled.ts';
import { withChosen } from '../withChosen.ts';
import { ClearRow } from './ClearRow.tsx';
import type { FilterOption } from './ColumnMeta.ts';
import { columnLabel } from './columnLabel.ts';
import { filterVariantOf } from './filterVariantOf.ts';
import { menuEntry } from './menuEntry.ts';
import { RangeInput } from './RangeInput.tsx';
import { useTableTexts } from './tableTexts.ts';
import type { TableColumn } from './useTableModel.ts';

interface FacetedFilterBodyProps<Data extends RowData> {
  column: TableColumn<Data>;
  /** Called after a choice in a filter that takes only one. */
  onPicked?: (() => void) | undefined;
}

/** The editor of one column's filter. */
export function FacetedFilterBody<Data extends RowData>({ column, onPicked }: FacetedFilterBodyProps<Data>) {
  const { style } = useTableTexts();
  switch (filterVariantOf(column)) {
    case undefined:
      // A column without a variant has no editor, so nothing is drawn.
      return null;
    case 'select':
    case 'multiSelect':
      return <OptionFilter column={column} onPicked={onPicked} />;
    case 'range':
      // The range editor exists in the general style only; elsewhere a notice takes its place.
      return style === 'general' ? <RangeFilter column={column} /> : <NoRange column={column} />;
  }
}

/** With more options than this a search field helps. */
const MAX_UNSEARCHED = 6;

/**
 * Builds options from the values found in the rows when the column's meta lists none. Null,
 * undefined and empty text are dropped, and values with the same text fall together: 3, '3', null
 * and '' give the one option '3'. The order is that of text, so '10' comes before '9'.
 */
function distinctOptions<Data extends RowData>(column: TableColumn<Data>): FilterOption[] {
  const values = [...column.getFacetedUniqueValues().keys()].filter(value => value !== null && value !== undefined);
  const texts = new Set(values.map(String).filter(text => text !== ''));
  return [...texts].sort((one, other) => one.localeCompare(other)).map(text => ({ value: text, label: text }));
}

function OptionFilter<Data extends RowData>({ column, onPicked }: FacetedFilterBodyProps<Data>) {
  const { text } = useTableTexts();
  const [search, setSearch] = useState('');
  const meta = column.columnDef.meta;
  // Recomputed only for another column or another meta object. Meta must therefore keep its
  // identity between renders for the list to hold still.
  const options = useMemo(
    () => meta?.filterOptions ?? distinctOptions(column),
    // oxlint-disable-next-line react/exhaustive-deps -- the list must not change under the pointer while rows come and go
    [column.id, meta],
  );
  const several = filterVariantOf(column) !== 'select';
  const value = column.getFilterValue();
  // Brought to an array in both modes so that one includes() test serves them. A single choice
  // that is unset becomes an empty string, which distinctOptions never offers.
  const chosen = several ? ((value as string[] | undefined) ?? []) : [String((value as string | undefined) ?? '')];

  // The choice as it was on mounting; without a setter it never changes. The list is built on this
  // and not on the current choice, so ticking an entry doesn't alter what is offered.
  const [chosenBefore] = useState(chosen);
  const offered = withChosen(options, chosenBefore, (text): FilterOption => ({ value: text, label: text }));

  // Keyed by text, because option values are strings while the column's values may be numbers. It
  // stays empty for single choice, and then no figure is drawn.
  const counts = new Map<string, number>();
  // Where the engine filters, the table has only some of the rows and can't count them.
  if (several && !column.table.options.manualFiltering) {
    for (const [key, count] of column.getFacetedUniqueValues()) counts.set(String(key), count);
  }

  const wanted = normalizeSearchQuery(search);
  // Matches anywhere in the label, with the label in lower case. A query that normalizes to
  // nothing shows the whole list.
  const shown = wanted ? offered.filter(option => option.label.toLowerCase().includes(wanted)) : offered;

  function pick(option: string) {
    const wasChosen = chosen.includes(option);
    if (several) {
      const next = toggled(chosen, option);
      // An empty array would still be a filter value, so unticking the last option stores
      // undefined and removes the filter.
      column.setFilterValue(next.length ? next : undefined);
    } else {
      // Picking the chosen option again clears it, which a plain radio group wouldn't do. The
      // callback below runs in that case too.
      column.setFilterValue(wasChosen ? undefined : option);
      onPicked?.();
    }
  }

  return (
    <>
      {offered.length > MAX_UNSEARCHED && (
        <div className="relative border-b border-rule p-1.5">
          <Search aria-hidden className="absolute top-1/2 left-3.5 size-3.5 -translate-y-1/2 text-muted-foreground" />
          <Input
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- opened by the user to choose from a long list
            autoFocus
            value={search}
            placeholder={text('searchOptions')}
            aria-label={text('searchOptions')}
            className="h-8 pl-7.5"
            onChange={event => setSearch(event.target.value)}
            onKeyDown={keepFromSubmitting}
          />
        </div>
      )}
      {shown.length === 0 ? (
        <p className="px-3 py-2.5 text-muted-foreground">{text('noOptions')}</p>
      ) : (
        <PickerList items={shown} rowHeight={32} className="max-h-60">
          {option => {
            const isChosen = chosen.includes(option.value);
            const count = counts.get(option.value);
            return (
              <button
                key={option.value}
                type="button"
                role={several ? 'checkbox' : 'radio'}
                aria-checked={isChosen}
                className={menuEntry()}
                onClick={() => pick(option.value)}
              >
                <TickBox ticked={isChosen} className={several ? undefined : 'rounded-full'} />
                {option.icon}
                <span className="min-w-0 flex-1 truncate" title={option.label}>
                  {option.label}
                </span>
                {count !== undefined && <span className="tnum text-caption text-muted-foreground">{count}</span>}
              </button>
            );
          }}
        </PickerList>
      )}
      {value !== undefined && <ClearRow column={column} label={text('clearFilter')} />}
    </>
  );
}

/**
 * Lower and upper end; null leaves that end open.
 */
type Range = [number | null, number | null];

function RangeFilter<Data extends RowData>({ column }: { column: TableColumn<Data> }) {
  const { t } = useTranslation('bills');
  const label = columnLabel(column);
  const { filterUnit: unit, filterRange } = column.columnDef.meta ?? {};
  const [min, max] = (column.getFilterValue() as Range | undefined) ?? [null, null];
  // Both ends open means no filter, so [null, null] is never stored, but [5, null] is.
  const setRange = (range: Range) => column.setFilterValue(range[0] === null && range[1] === null ? undefined : range);

  // Bounds given in the meta win over those found in the rows. With neither, both are zero and the
  // slider is left out, while the two inputs still work.
  const bounds = filterRange ?? column.getFacetedMinMaxValues() ?? [0, 0];
  // Rounded outwards so that no value lies beyond the slider: 0.4 to 12.3 gives 0 to 13. A thumb
  // at either end is stored as null, so moving it back there lifts the limit instead of fixing it
  // at the rounded bound.
  const low = Math.floor(Number.isFinite(bounds[0]) ? bounds[0] : 0);
  const high = Math.ceil(Number.isFinite(bounds[1]) ? bounds[1] : 0);

  return (
    <div className="flex flex-col gap-2.5 p-2.5">
      <p className="text-caption font-medium text-muted-foreground">{label}</p>
      <div className="flex items-center gap-1.5">
        <RangeInput value={min} placeholder={t('table.min')} unit={unit} onChange={value => setRange([value, max])} />
        <span className="text-muted-foreground">{'–'}</span>
        <RangeInput value={max} placeholder={t('table.max')} unit={unit} onChange={value => setRange([min, value])} />
      </div>
      {high > low && (
        <Slider
          aria-label={label}
          min={low}
          max={high}
          step={Math.max((high - low) / 100, 0.01)}
          value={[min ?? low, max ?? high]}
          onValueChange={([from = low, to = high]) => setRange([from <= low ? null : from, to >= high ? null : to])}
        />
      )}
      <BareButton
        className={menuEntry('justify-center')}
        disabled={min === null && max === null}
        onClick={() => column.setFilterValue(undefined)}
      >
        {t('table.clear')}
      </BareButton>
    </div>
  );
}

/**
 * Names the column all the same, so that the notice can be told apart from those of other columns.
 */
function NoRange<Data extends RowData>({ column }: { column: TableColumn<Data> }) {
  const { t } = useTranslation('common');
  return (
    <div className="p-2.5">
      <p className="text-caption font-medium text-muted-foreground">{columnLabel(column)}</p>
      <p className="mt-1 text-muted-foreground">{t('state.noResults')}</p>
    </div>
  );
}
