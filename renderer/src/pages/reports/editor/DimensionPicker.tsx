/*
 * Lists the cost groupings an account offers in a searchable select, with a badge on those that
 * are tags. The chosen value belongs to the caller, and the options are built anew from its list
 * on each render.
 */
import { useTranslation } from 'react-i18next';
import { tagKeyOf } from '#common/billFilters.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { Badge } from '#page/components/Badge.tsx';
import { SearchableSelect, type SearchableSelectOption } from '#page/components/SearchableSelect.tsx';

interface DimensionPickerProps {
  value: string;
  /** Everything that the account can be grouped by. */
  options: readonly string[];
  onChange: (groupBy: string) => void;
  disabled?: boolean;
  id?: string;
  className?: string;
}

/**
 * A tag is found by its key or its label, any other grouping by its raw value or its label.
 */
const dimSearchText = (groupBy: string) => `${tagKeyOf(groupBy) ?? groupBy} ${groupLabel(groupBy)}`.toLowerCase();

/** What a report groups an account's costs by. */
export function DimensionPicker({ options, id, ...picker }: DimensionPickerProps) {
  const { t } = useTranslation('common');
  // A value that the list lacks is put in front, or the select would have no option for it:
  // "tag::team" with ["service"] gives ["tag::team", "service"]. An empty value adds nothing.
  const shown = picker.value && !options.includes(picker.value) ? [picker.value, ...options] : options;
  return (
    <SearchableSelect
      {...picker}
      {...(id ? { id } : { ariaLabel: t('notification:report.dimension') })}
      menuMinWidth={220}
      options={shown.map((groupBy): SearchableSelectOption => {
        const name = groupLabel(groupBy);
        return {
          value: groupBy,
          searchText: dimSearchText(groupBy),
          label: (
            <span className="flex min-w-0 items-center gap-1.5" title={name}>
              {tagKeyOf(groupBy) !== undefined && <Badge variant="secondary">{t('tag')}</Badge>}
              <span className="truncate">{name}</span>
            </span>
          ),
        };
      })}
    />
  );
}
