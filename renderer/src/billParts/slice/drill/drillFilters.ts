import { buildBillIncludes, tagKeyOf } from '#common/billFilters.ts';
import type { BillFilters, BillIncludes, TimePeriod } from '#common/billRecords.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { type DrillStep, pickedSteps } from './drillPath.ts';

/**
 * Adds a dimension's value, as it is shown, to the filters. They hold a single tag, so a later one replaces an earlier
 * one.
 */
function narrow({ filterDimensions, filterTags }: BillFilters, dimId: string, value: string): BillFilters {
  const tagKey = tagKeyOf(dimId);
  if (tagKey !== undefined) return { filterDimensions, filterTags: { key: tagKey, values: [value] } };
  return { filterDimensions: [...filterDimensions, { key: dimId, values: [value] }], filterTags };
}

/** A view's filters under the choices of a path. */
export function filtersUnder(filters: BillFilters, path: readonly DrillStep[]): BillFilters {
  return pickedSteps(path).reduce((narrowed, { dimId, value }) => narrow(narrowed, dimId, value), filters);
}

/** A view's filters within the group that a drill starts from. */
export function filtersInGroup(filters: BillFilters, groupBy: string, groupKey: string): BillFilters {
  // An empty key is a group like others, except under "total", where it stands for the whole bill.
  return groupBy === 'total' && !groupKey ? filters : narrow(filters, groupBy, groupKey);
}

export const includesOf = ({ filterDimensions, filterTags }: BillFilters): BillIncludes =>
  buildBillIncludes(filterDimensions, filterTags);

interface DrillBase {
  filters: BillFilters;
  groupBy: string;
  groupKey: string;
  granularity: BillQuery['granularity'];
  timePeriod: TimePeriod;
  currency: string;
}

/** Asks the engine for a column that the loaded rows can't fill. */
export function buildReq(base: DrillBase, path: readonly DrillStep[], dimId: string): BillQuery {
  return {
    granularity: base.granularity,
    groupBy: dimId,
    timePeriod: base.timePeriod,
    includes: includesOf(filtersUnder(filtersInGroup(base.filters, base.groupBy, base.groupKey), path)),
    toCurrency: base.currency,
  };
}
