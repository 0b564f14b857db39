import { useTranslation } from 'react-i18next';
import { FilterChips } from '#page/billParts/controls/FilterChips.tsx';
import type { RowQuery, RowState } from '#page/billParts/resourceTable/useRowQuery.ts';
import { Button } from '#page/components/Button.tsx';

interface FilterLineProps {
  query: RowQuery;
  change: RowState['change'];
  onEdit: () => void;
}

/** The filters that are set, above the rows that they leave. */
export function FilterLine({ query: { dimensions, tag }, change, onEdit }: FilterLineProps) {
  const { t } = useTranslation('bills');
  return (
    <div className="flex flex-wrap items-center gap-1.5 border-b border-rule px-3 py-1.5">
      <span className="text-caption text-muted-foreground">{t('allocation.edit.filteredBy')}</span>
      <FilterChips
        filterDimensions={dimensions}
        filterTags={tag}
        onFilterDimensionsChange={filters => change({ dimensions: filters })}
        onFilterTagsChange={filter => change({ tag: filter })}
        onEdit={onEdit}
        plain
      />
      <Button
        variant="link"
        size="sm"
        className="h-6 px-1 text-caption"
        onClick={() => change({ dimensions: [], tag: undefined })}
      >
        {t('allocation.edit.clearFilter')}
      </Button>
    </div>
  );
}
