/*
 * Renders two linked fields, a single choice of tag key and a multiple choice of that key's
 * values, and reports each change as a whole new filter through `onTagsChange`. It keeps no state:
 * what is on show comes from `tags`, so a choice appears only once the caller passes the new
 * filter back.
 */
import { useTranslation } from 'react-i18next';
import type { DimensionFilter, List } from '#common/billRecords.ts';
import { MultiSelect } from '#page/components/MultiSelect.tsx';
import { Select } from '#page/components/Select.tsx';
import { FilterField } from './FilterField.tsx';

/**
 * The option value for no tag filter; choosing it reports undefined, not a filter with this key.
 */
const CLEAR = '__clear__';

interface ABillsTagsSelectorProps {
  tagsList: readonly { key: string; values?: List<string> }[];
  tags: DimensionFilter | null | undefined;
  onTagsChange: (tags: DimensionFilter | undefined) => void;
}

/** One cloud tag key, and the values of it that a filter lets through. */
export function ABillsTagsSelector({ tagsList, tags, onTagsChange }: ABillsTagsSelectorProps) {
  const { t } = useTranslation('bills');
  const key = tags?.key ?? '';
  // Empty when the key isn't offered. Values already chosen still reach the list below through
  // `tags`.
  const values = tagsList.find(tag => tag.key === key)?.values ?? [];
  // The chosen one may not be offered any more.
  const keys = new Set([...tagsList.map(tag => tag.key), ...(key ? [key] : [])]);
  return (
    <div className="flex flex-col gap-3">
      <FilterField label={t('filters.tagKey')}>
        <Select
          ariaLabel={t('filters.tagKey')}
          placeholder={t('filters.all')}
          value={key}
          options={[{ value: CLEAR, label: t('filters.all') }, ...[...keys].map(value => ({ value, label: value }))]}
          onChange={next => onTagsChange(next && next !== CLEAR ? { key: next, values: [] } : undefined)}
        />
      </FilterField>
      <FilterField label={t('filters.tagValues')}>
        <MultiSelect
          ariaLabel={t('filters.tagValues')}
          placeholder={t('filters.all')}
          options={values.map(value => ({ value, label: value }))}
          values={tags?.values ?? []}
          disabled={!key}
          onChange={next => onTagsChange({ key, values: next })}
        />
      </FilterField>
    </div>
  );
}
