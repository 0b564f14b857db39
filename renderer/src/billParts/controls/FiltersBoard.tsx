/*
 * Shows filters without a way to change them, and nothing at all when there are none. Dimensions
 * and tag filter are first brought to one shape of id, title and values, which a single grid then
 * draws as columns.
 */
import { useTranslation } from 'react-i18next';
import type { BillFilters } from '#common/billRecords.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { Badge } from '#page/components/Badge.tsx';

/** A set of filters to read. */
export function FiltersBoard({ filterDimensions, filterTags }: BillFilters) {
  const { t } = useTranslation('bills');
  const columns = filterDimensions.map(({ key, values }) => ({ id: key, title: groupLabel(key), values }));
  // The key becomes a column with one value, so a tag filter without values is still seen.
  if (filterTags?.key) columns.push({ id: 'tagKey', title: t('filters.tagKey'), values: [filterTags.key] });
  if (filterTags?.values.length)
    columns.push({ id: 'tagValues', title: t('filters.tagValues'), values: filterTags.values });
  // Otherwise an empty tinted box would be drawn.
  if (columns.length === 0) return null;
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(160px,1fr))] gap-3 rounded-card border border-warning/30 bg-warning/8 p-3">
      {columns.map(({ id, title, values }) => (
        <div key={id} className="min-w-0">
          <div className="mb-1.5 text-caption text-muted-foreground">{title}</div>
          <div className="flex flex-wrap gap-1">
            {values.map(value => (
              <Badge key={value} variant="secondary">
                <span className="truncate">{value || '—'}</span>
              </Badge>
            ))}
          </div>
        </div>
      ))}
    </div>
  );
}
