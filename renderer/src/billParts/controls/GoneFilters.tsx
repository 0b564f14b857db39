/*
 * Shows a not-found panel where filters name things that are gone. Its title joins the texts of
 * filters.gone with a dot, and its button hands the result of withoutGone to the parent, which
 * owns the filters; nothing is changed here.
 */
import { useTranslation } from 'react-i18next';
import type { DimensionFilter } from '#common/billRecords.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { Button } from '#page/components/Button.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { type ExistingFilters, withoutGone } from '../address/existingFilters.ts';

interface GoneFiltersProps {
  /**
   * The gone list supplies the title, while the whole object goes to withoutGone.
   */
  filters: ExistingFilters;
  onFilterDimensionsChange: (filters: DimensionFilter[]) => void;
}

/** Stands in the place of figures whose filter names what was deleted. */
export function GoneFilters({ filters, onFilterDimensionsChange }: GoneFiltersProps) {
  const { t } = useTranslation('bills');
  return (
    <StatePanel
      kind="not-found"
      title={filterTexts({ filterDimensions: filters.gone }).join(' · ')}
      description={t('common:state.gone')}
      action={
        <Button variant="outline" size="sm" onClick={() => onFilterDimensionsChange(withoutGone(filters))}>
          {t('filters.remove')}
        </Button>
      }
    />
  );
}
