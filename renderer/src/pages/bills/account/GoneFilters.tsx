import { useTranslation } from 'react-i18next';
import type { DimensionFilter } from '#common/billRecords.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { Button } from '#page/components/Button.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { withoutGone } from '#page/billParts/address/goneFilters.ts';

interface GoneFiltersProps {
  filterDimensions: readonly DimensionFilter[];
  /** Those of them that let nothing through any more. */
  gone: DimensionFilter[];
  onFilterDimensionsChange: (filters: DimensionFilter[]) => void;
}

/** Stands in the place of figures whose filter names what was deleted. */
export function GoneFilters({ filterDimensions, gone, onFilterDimensionsChange }: GoneFiltersProps) {
  const { t } = useTranslation('bills');
  return (
    <StatePanel
      kind="not-found"
      title={filterTexts({ filterDimensions: gone }).join(' · ')}
      description={t('common:state.gone')}
      action={
        <Button
          variant="outline"
          size="sm"
          onClick={() => onFilterDimensionsChange(withoutGone(filterDimensions, gone))}
        >
          {t('filters.remove')}
        </Button>
      }
    />
  );
}
