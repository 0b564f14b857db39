/*
 * Lets the user choose what a bill is grouped by and edit its filters, laid out as one form, as
 * the controls alone or as the chips alone. Dropdown, chips and drawer are built first and then
 * placed according to `part`. Grouping and filters belong to the caller, and only the drawer's
 * being open is state here, so an instance for the controls and one for the chips each open a
 * drawer of their own. Edits in the drawer reach the caller on saving, while removing a chip does
 * so at once.
 */
import { ListFilter, Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { tagKeyOf } from '#common/billFilters.ts';
import type { BillFilters, DimensionFilter } from '#common/billRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { BillsFiltersDrawer } from './BillsFiltersDrawer.tsx';
import { FilterChips } from './FilterChips.tsx';
import { GroupByDropdown } from './GroupByDropdown.tsx';
import { useGroupByMenu } from './useGroupByMenu.ts';

interface BillGroupSelectorProps extends BillFilters {
  account: Pick<ProvAccount, 'id' | 'groups' | 'isFilterSupported'>;
  /** YYYY-MM: the view's month, or the last of its range. */
  month: string;
  /**
   * YYYY-MM, the first month of the range; left out, the range is `month` alone.
   */
  monthStart?: string;
  activeGroup: string;
  onActiveGroupChange: (groupBy: string) => void;
  onFilterDimensionsChange: (filters: DimensionFilter[]) => void;
  onFilterTagsChange: (filter: DimensionFilter | undefined) => void;
  /** In front of the whole form. */
  leading?: ReactNode;
  /** The whole form on one line. */
  compact?: boolean;
  /**
   * Takes away the chips, the edit button and the drawer, which leaves nothing of the part
   * 'chips'.
   */
  hideFilters?: boolean;
  /**
   * 'controls' is the dropdown and the edit button, 'chips' the active filters with a button that
   * clears them, 'all' the whole form.
   */
  part?: 'all' | 'controls' | 'chips';
}

/** What an account's bill is grouped by, and how it is filtered. */
export function BillGroupSelector(props: BillGroupSelectorProps) {
  const { account, month, monthStart = month, activeGroup, onActiveGroupChange } = props;
  const { filterDimensions, filterTags, onFilterDimensionsChange, onFilterTagsChange } = props;
  const { leading, compact = false, hideFilters = false, part = 'all' } = props;
  const { t } = useTranslation('bills');
  const [drawerOpen, setDrawerOpen] = useState(false);
  // Hooks must run on every render, so the part without a dropdown turns this one off by `enabled`
  // instead of skipping it.
  const menu = useGroupByMenu({ account, monthStart, month, activeGroup, enabled: part !== 'chips' });

  // Counts filters, not their values: region with two values and a tag filter make 2.
  const count = filterDimensions.length + (filterTags ? 1 : 0);
  const edit = () => setDrawerOpen(true);
  // Only an explicit false turns editing off; an account that doesn't say counts as supported.
  const supported = account.isFilterSupported !== false;
  const editButton = {
    variant: 'outline',
    disabled: !supported,
    onClick: edit,
    'aria-label': t('filters.button'),
  } as const;
  // Put on a span around the button, since browsers may not show the tooltip of a disabled button
  // itself.
  const editHint = supported ? t('filters.button') : t('filters.unsupported');

  const dropdown = part !== 'chips' && (
    <GroupByDropdown
      {...menu}
      onSelect={groupBy => {
        onActiveGroupChange(groupBy);
        // The tag filter belongs to the grouping that it was made for.
        onFilterTagsChange(undefined);
      }}
    />
  );
  // False without filters, by which the part 'chips' knows that it has nothing to draw.
  const chips = count > 0 && (
    <FilterChips
      filterDimensions={filterDimensions}
      filterTags={filterTags}
      onFilterDimensionsChange={onFilterDimensionsChange}
      onFilterTagsChange={onFilterTagsChange}
      onEdit={edit}
    />
  );
  // Offers what the whole range has: from 2025-03 to 2025-05, a service that ended in March can
  // still be chosen. An empty `activeTagKey` leaves all tag keys on offer.
  const drawer = !hideFilters && (
    <BillsFiltersDrawer
      open={drawerOpen}
      onClose={() => setDrawerOpen(false)}
      accountId={account.id}
      month={month}
      timePeriod={{ start: monthStart, end: month }}
      activeTagKey={tagKeyOf(activeGroup) ?? ''}
      filterDimensions={filterDimensions}
      filterTags={filterTags}
      onSave={(dimensions, tags) => {
        // Both are reported on every save, whichever of them was edited.
        onFilterDimensionsChange(dimensions);
        onFilterTagsChange(tags);
      }}
    />
  );

  if (part === 'controls') {
    return (
      <div className="flex min-w-0 items-center gap-2">
        {dropdown}
        {!hideFilters && (
          <span title={editHint}>
            <Button {...editButton} className="px-3">
              {count ? <ListFilter aria-hidden /> : <Plus aria-hidden />}
              {t('filters.button')}
              {count > 0 && <Badge className="tnum bg-brand px-1.5 text-brand-foreground">{count}</Badge>}
            </Button>
          </span>
        )}
        {drawer}
      </div>
    );
  }
  if (part === 'chips') {
    // The drawer goes too, so it can't be opened from this part until there is a filter again.
    if (hideFilters || !chips) return null;
    return (
      <div className="-mx-3 mt-2 flex flex-wrap items-center gap-2 border-t border-rule px-3 pt-2 pb-0.5">
        {chips}
        <button
          type="button"
          className="rounded px-1 text-caption text-muted-foreground hover:text-foreground"
          onClick={() => {
            // The caller holds the two kinds of filter apart, so clearing takes both calls.
            onFilterDimensionsChange([]);
            onFilterTagsChange(undefined);
          }}
        >
          {t('filters.clearAll')}
        </button>
        {drawer}
      </div>
    );
  }
  const divider = <span aria-hidden className="h-5 w-px shrink-0 bg-border" />;
  return (
    <div className={cn('flex min-w-0 items-center gap-2', !compact && 'flex-wrap')}>
      {leading && (
        <>
          {leading}
          {divider}
        </>
      )}
      {dropdown}
      {!hideFilters && (
        <>
          {divider}
          <div
            className={cn(
              'flex min-w-0 items-center gap-2',
              compact ? 'overflow-x-auto [scrollbar-width:none]' : 'flex-wrap',
            )}
          >
            {!compact && <span className="text-muted-foreground">{t('filters.button')}</span>}
            {chips}
            <span title={editHint}>
              <Button {...editButton} size="sm" className="border border-dashed border-border bg-transparent">
                <Plus aria-hidden />
                {!(compact && count > 0) && t('filters.add')}
              </Button>
            </span>
          </div>
        </>
      )}
      {drawer}
    </div>
  );
}
