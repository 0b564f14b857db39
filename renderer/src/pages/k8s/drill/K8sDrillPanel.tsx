/*
 * Filters the table's rows down to one group and shows them in columns, each narrowed by the
 * choices to its left. The steps are the one piece of state: a pick or a change of dimension
 * writes a new list of them, and rows, breadcrumb and menus are derived from it. A pick cuts off
 * the later columns and opens the next unused dimension, or the charge items once none is left.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { badgeVariants } from '#page/components/Badge.tsx';
import { DrillDimMenu } from '#page/components/DrillDimMenu.tsx';
import { primaryKey } from '../groupKeys.ts';
import { drillDimensions, isLabelDimension } from './drillDimensions.ts';
import { CHARGE_ITEMS, type DrillStep, pickValue, rowsOfSteps, unusedDimensions } from './drillSteps.ts';
import { K8sChargeItemColumn } from './K8sChargeItemColumn.tsx';
import { K8sDimensionColumn } from './K8sDimensionColumn.tsx';

export interface K8sDrillPanelProps {
  /** All rows of the table's read. */
  bills: readonly K8sBill[];
  baseGroupBy: K8sGroupBy;
  baseLabelKey: string;
  /** The group that is taken apart. */
  baseLabel: string;
  labelKeys: readonly string[];
  currency: string;
  accountId: string;
}

/** Takes a group apart, one dimension a column, down to what the cloud charges for. */
export function K8sDrillPanel({
  bills,
  baseGroupBy,
  baseLabelKey,
  baseLabel,
  labelKeys,
  currency,
  accountId,
}: K8sDrillPanelProps) {
  const { t } = useTranslation('k8s');
  // Kept between renders because the rows below are memoized on it.
  const dimensions = useMemo(() => drillDimensions(t, baseGroupBy, labelKeys), [t, baseGroupBy, labelKeys]);
  // The first dimension is sure to exist: of namespace, product and resource, the table's grouping
  // takes away one at most. A table grouped by namespace starts with product.
  const [steps, setSteps] = useState<DrillStep[]>([{ dimId: dimensions[0]!.id, value: null }]);
  // Rows are matched by the group's displayed name, so baseLabel has to come from the same naming
  // as primaryKey, in the same language.
  const scope = useMemo(
    () => bills.filter(bill => primaryKey(bill, baseGroupBy, baseLabelKey, t) === baseLabel),
    [bills, baseGroupBy, baseLabelKey, baseLabel, t],
  );
  // Holds one list for each step, at the same index, which is why rows[at] below can't be missing.
  // With product gpu chosen, the first column still has all rows of the group and the second only
  // those of gpu.
  const rows = useMemo(() => rowsOfSteps(dimensions, steps, scope), [dimensions, steps, scope]);

  const picks = steps.flatMap(({ value }) => (value === null ? [] : [value]));
  // Builds the menu of the column at this position. Picking a dimension there keeps the steps
  // before it, replaces this one without a value and drops those after it.
  const dimMenu = (at: number, label: string) => {
    // Only earlier steps count as used, so the column's own dimension stays on offer, as do those
    // of later columns, which would close anyway.
    const offered = unusedDimensions(dimensions, steps.slice(0, at));
    return (
      <DrillDimMenu
        triggerLabel={label}
        dimOptions={[
          ...offered.filter(({ id }) => !isLabelDimension(id)),
          { id: CHARGE_ITEMS, label: t('drill.chargeItem') },
        ]}
        labelKeys={offered.some(({ id }) => isLabelDimension(id)) ? labelKeys : []}
        onPickDim={dimId => setSteps([...steps.slice(0, at), { dimId, value: null }])}
      />
    );
  };

  return (
    <div className="min-w-0">
      <div className="flex min-w-0 flex-wrap items-center gap-1 text-caption font-medium">
        <span
          className={badgeVariants({
            variant: 'secondary',
            className: 'h-5 rounded-[5px] text-caption text-foreground',
          })}
        >
          <span className="max-w-60 truncate" title={baseLabel}>
            {baseLabel}
          </span>
        </span>
        {picks.map((value, at) => (
          <Fragment key={at}>
            <ChevronRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
            <span className="max-w-60 truncate px-1" title={value}>
              {value}
            </span>
          </Fragment>
        ))}
      </div>
      <div className="mt-1.5 grid grid-cols-[repeat(auto-fill,minmax(min(100%,300px),1fr))] gap-x-5 gap-y-4">
        {steps.map(({ dimId, value }, at) => {
          // Undefined for the charge items, which are no dimension, and for a label that labelKeys
          // no longer holds.
          const dimension = dimensions.find(({ id }) => id === dimId);
          // Position and dimension together: another dimension in the same place mounts a new
          // column, so an open dialog doesn't carry over.
          const key = `${at}:${dimId}`;
          // Ends before the column's own choice. The column after the picks gpu and i-1 in group
          // shop gets "shop · gpu · i-1".
          const path = [baseLabel, ...steps.slice(0, at).flatMap(step => step.value || [])].join(' · ');
          if (dimId === CHARGE_ITEMS) {
            return (
              <K8sChargeItemColumn
                key={key}
                menu={dimMenu(at, t('drill.chargeItem'))}
                accountId={accountId}
                bills={rows[at]!}
                currency={currency}
                title={`${path} · ${t('drill.chargeItem')}`}
              />
            );
          }
          return (
            <K8sDimensionColumn
              key={key}
              menu={dimMenu(at, dimension?.label ?? t('drill.selectDim'))}
              dimension={dimension}
              bills={rows[at]!}
              path={path}
              picked={value}
              currency={currency}
              onPick={next => setSteps(pickValue(dimensions, steps, at, next))}
            />
          );
        })}
      </div>
    </div>
  );
}
