/*
 * Draws each active filter as a chip with two buttons, its text to open the editor and a cross to
 * take the filter out. Removing reports the remaining dimensions, or undefined for the tag filter,
 * and the chip goes once the caller passes that back. A chip stands for a whole filter, so single
 * values can only be changed in the editor.
 */
import { X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BillFilters, DimensionFilter } from '#common/billRecords.ts';
import { valuesText } from '#common/valuesText.ts';
import { groupLabel } from '#page/api/groupLabel.ts';

interface FilterChipsProps extends BillFilters {
  onFilterDimensionsChange: (filters: DimensionFilter[]) => void;
  onFilterTagsChange: (filter: DimensionFilter | undefined) => void;
  /** A chip's text was pressed. */
  onEdit: () => void;
  /** Western punctuation, as in the editors of an account's rows. */
  plain?: boolean;
}

/** One chip for each active filter. */
export function FilterChips({
  filterDimensions,
  filterTags,
  onFilterDimensionsChange,
  onFilterTagsChange,
  onEdit,
  plain = false,
}: FilterChipsProps) {
  const { t } = useTranslation('bills');
  // Follows the filter's name: Frankfurt and London give '：Frankfurt、London', while `plain` uses
  // an ASCII colon and commas. Without values there is no colon either, so a bare tag key reads
  // 'Tag env'.
  const chosen = (values: readonly string[]) => {
    if (values.length === 0) return '';
    return plain ? `: ${valuesText(values, ', ')}` : `：${valuesText(values)}`;
  };
  // Dimensions are compared by identity, so removing one leaves the other objects as they are and
  // in their order.
  return (
    <>
      {filterDimensions.map(filter => (
        <Chip
          key={filter.key}
          text={groupLabel(filter.key) + chosen(filter.values)}
          onEdit={onEdit}
          onRemove={() => onFilterDimensionsChange(filterDimensions.filter(other => other !== filter))}
        />
      ))}
      {filterTags?.key && (
        <Chip
          text={`${t('group.tag')} ${filterTags.key}${chosen(filterTags.values)}`}
          onEdit={onEdit}
          onRemove={() => onFilterTagsChange(undefined)}
        />
      )}
    </>
  );
}

/**
 * The two buttons are siblings, as HTML allows no button inside another. Long text is cut to fit
 * the chip, so the title carries it in full.
 */
function Chip({ text, onEdit, onRemove }: { text: string; onEdit: () => void; onRemove: () => void }) {
  const { t } = useTranslation('bills');
  return (
    <span className="inline-flex h-7 max-w-[260px] shrink-0 items-center rounded-full bg-brand/12 text-caption">
      <button
        type="button"
        title={text}
        className="h-full min-w-0 truncate rounded-l-full pl-2.5 focus-visible:-outline-offset-2"
        onClick={onEdit}
      >
        {text}
      </button>
      <button
        type="button"
        title={t('filters.remove')}
        aria-label={t('filters.remove')}
        className="grid h-full w-7 shrink-0 place-items-center rounded-r-full text-muted-foreground hover:text-foreground focus-visible:-outline-offset-2"
        onClick={onRemove}
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </span>
  );
}
