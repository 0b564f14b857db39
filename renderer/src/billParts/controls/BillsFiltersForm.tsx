/*
 * Shows a field for each dimension that an account's bill can be filtered by, and a section for
 * tags. The choices are read for a period and merged with the filters in force. No draft is held
 * here: each edit reports the full new pair of dimensions and tags, and the caller must pass it
 * back for the fields to change.
 */
import { useTranslation } from 'react-i18next';
import type { DimensionFilter, GroupKey, TimePeriod } from '#common/billRecords.ts';
import type { GroupDimension } from '#page/api/accountBillCalls.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { groupLabel } from '#page/api/groupLabel.ts';
import { Badge } from '#page/components/Badge.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { MultiSelect } from '#page/components/MultiSelect.tsx';
import type { MultiSelectOption } from '#page/components/OptionList.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { useBillDims } from '#page/api/useBillDims.ts';
import { FilterField } from './FilterField.tsx';
import { ABillsTagsSelector } from './ABillsTagsSelector.tsx';

interface BillsFiltersFormProps {
  accountId: string;
  /** YYYY-MM; what is offered, unless `timePeriod` or `dimsAllMonths` says otherwise. */
  month: string;
  /**
   * Goes before `month`, but is itself ignored when `dimsAllMonths` is set.
   */
  timePeriod?: TimePeriod | undefined;
  /** The only tag key to offer; empty: all. */
  activeTagKey?: string;
  dimensions: DimensionFilter[];
  tags: DimensionFilter | undefined;
  /**
   * Gets both on every edit, the one that wasn't edited just as it came in.
   */
  onChange: (dimensions: DimensionFilter[], tags: DimensionFilter | undefined) => void;
  /** While false nothing is read. */
  enabled?: boolean;
  /** In place of the view's own grant. */
  rbacAccessId?: string;
  /** Offers what any month with data has. */
  dimsAllMonths?: boolean;
  /** For callers that filter by dimensions alone. */
  withoutTags?: boolean;
}

/** Edits the filters of an account's bill. */
export function BillsFiltersForm({
  accountId,
  month,
  timePeriod = { start: month, end: month },
  activeTagKey = '',
  dimensions,
  tags,
  onChange,
  enabled = true,
  rbacAccessId,
  dimsAllMonths = false,
  withoutTags = false,
}: BillsFiltersFormProps) {
  const { t } = useTranslation('bills');
  const viewGrant = useGrant().rbacAccessId;
  const grant = rbacAccessId ?? viewGrant;
  // For all months the period is left out of the options altogether, not passed as undefined.
  const { data, loading, cause, refresh } = useBillDims(accountId, {
    ...(!dimsAllMonths && { timePeriod }),
    rbacAccessId: grant,
    enabled,
  });
  if (loading) return <LoadingState label={t('loading')} />;
  // An error takes the form's place only while there is no data; once something has been read, the
  // fields stay.
  if (!data && cause) return <QueryErrorState error={cause} onRetry={refresh} />;

  // The grouping 'total' gets no field of its own.
  const known = (data ?? []).filter(({ groupBy }) => groupBy !== 'total');
  // A filter in force can be seen and taken out, whatever the month has.
  const unknown = dimensions.filter(({ key }) => !known.some(({ groupBy }) => groupBy === key));
  // These have no `groups`, so their fields get no options but still show the chosen values. With
  // service read and a filter on region that wasn't, the fields are service, then region.
  const offered = [...known, ...unknown.map(({ key }): GroupDimension => ({ groupBy: key }))];
  // A tag filter in force keeps the form on show even without dimensions, so that it can be taken
  // out.
  if (offered.length === 0 && !tags)
    return <p className="py-6 text-center text-muted-foreground">{t('filters.noDims')}</p>;

  // Tags come inside the entry for 'tag', which therefore gets no ordinary field below. Offered
  // env and team, an `activeTagKey` of 'env' leaves env alone.
  const offeredTags = offered
    .flatMap(({ groupBy, tags: list }) => (groupBy === 'tag' ? (list ?? []) : []))
    .filter(({ key }) => !activeTagKey || key === activeTagKey);
  // The tag section also appears for a filter whose key isn't offered, unless `withoutTags` rules
  // it out.
  return (
    <div className="flex flex-col gap-4">
      {offered.map(({ groupBy, groups }) =>
        groupBy === 'tag' ? null : (
          <FilterField key={groupBy} label={groupLabel(groupBy)}>
            <MultiSelect
              ariaLabel={groupLabel(groupBy)}
              placeholder={t('filters.all')}
              options={(groups ?? []).map(optionOf)}
              values={dimensions.find(({ key }) => key === groupBy)?.values ?? []}
              onChange={values => onChange(withDimension(dimensions, groupBy, values), tags)}
            />
          </FilterField>
        ),
      )}
      {!withoutTags && (offeredTags.length > 0 || tags) && (
        <section className="flex flex-col gap-3 border-t border-rule pt-4">
          <h3 className="font-semibold">{t('group.tag')}</h3>
          <ABillsTagsSelector tagsList={offeredTags} tags={tags} onTagsChange={next => onChange(dimensions, next)} />
        </section>
      )}
    </div>
  );
}

/** The dimension edited last comes last; one without values goes. */
export function withDimension(dimensions: readonly DimensionFilter[], key: string, values: string[]) {
  // Builds a new array and leaves the given one as it is. From region and service, new values for
  // region give service, region; an empty list for region gives service alone.
  const others = dimensions.filter(each => each.key !== key);
  return values.length ? [...others, { key, values }] : others;
}

/**
 * An empty key is shown as a dash but stays the empty string as a value, so filtering by it still
 * works on the real key.
 */
function optionOf({ key, desc }: GroupKey): MultiSelectOption {
  if (!desc) return { value: key, label: key || '—', searchText: key };
  const label = (
    <span className="inline-flex max-w-full items-center gap-1.5">
      <span className="truncate">{key}</span>
      <Badge variant="secondary" className="min-w-0 shrink">
        <span className="truncate">{desc}</span>
      </Badge>
    </span>
  );
  // The label is an element here, so the text to search is given apart and covers both key and
  // description.
  return { value: key, label, searchText: `${key} ${desc}` };
}
