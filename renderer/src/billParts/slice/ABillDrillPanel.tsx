/*
 * Shows a slice of a bill as a row of columns, where choosing a value in one narrows those after
 * it. The state is a short list of steps; the columns are derived from it and from the source,
 * which is either the loaded rows or the engine, and the figures of each column are then read for
 * its path. Each choice, change of dimension or return along the path replaces the steps, and
 * everything else follows from them. Dialogs open from a column and show all its rows, or the
 * resources or usage of the scope it stands in.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { tagKeyOf } from '#common/billFilters.ts';
import type { ABill, BillDetailRow, BillFilters, Metric, TimePeriod } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { groupLabel } from '#page/api/groupLabel.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { displayKey } from '#page/components/displayKey.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { ResourceBillSummaryTable } from '../resources/ResourceBillSummaryTable.tsx';
import { GroupUsageTable } from '../usage/GroupUsageTable.tsx';
import type { DrillAccount } from './DrillAccount.ts';
import { DrillDimMenu } from '#page/components/DrillDimMenu.tsx';
import { DrillColumn, type ScopeKind } from './drill/DrillColumn.tsx';
import { DrillColumnRows } from './drill/DrillColumnRows.tsx';
import { buildReq, filtersUnder } from './drill/drillFilters.ts';
import { columnsOf, dimOptions, type DrillStep, pickedSteps, pickValue, setDim } from './drill/drillPath.ts';
import { DrillPathBar } from './drill/DrillPathBar.tsx';
import { ACCOUNT_DIM, isTagDim } from './drill/drillRows.ts';
import { useDrillColumns } from './drill/useDrillColumns.ts';
import { useDrillRows, useDrillSource, useDrillTagKeys } from './drill/useDrillSource.ts';

/** What a caller's own content of the scope dialog is told. */
export interface DrillScope {
  /**
   * The account chosen in the first column, or else the panel's own.
   */
  accountId: string;
  /** The column that the dialog was opened from. */
  depth: number;
  /** Every choice, also those from that column on. */
  path: { dimId: string; value: string }[];
}

export interface ABillDrillPanelProps extends BillFilters {
  /** Rows of the slice, if they are loaded. */
  rows: readonly BillDetailRow[];
  /** Drills over several accounts: the account becomes the first column, and `rows` isn't read. */
  accounts?: readonly DrillAccount[] | undefined;
  currency: string;
  accountId: string;
  accountType: string;
  abill: Pick<ABill, 'granularity' | 'timestamp' | 'span'>;
  /** The group that is taken apart; "total" and "" for the whole bill. */
  baseGroupBy: string;
  /**
   * The key as the engine knows it, while the label is what the reader sees: "N/A" may be shown as
   * "Unassigned".
   */
  baseGroupKey: string;
  baseLabel: string;
  range?: TimePeriod | undefined;
  /** Asks nothing of the engine. */
  clientOnly?: boolean;
  /**
   * Replaces the built-in resource and usage dialogs, and has both offered even with `clientOnly`.
   * The list of all rows stays the panel's own.
   */
  renderScope?: ((kind: ScopeKind, scope: DrillScope) => ReactNode) | undefined;
}

/**
 * `at` is an index into the columns and is read without a check, so it must point to one that
 * exists.
 */
type OpenDialog = { kind: ScopeKind | 'all'; at: number };

/** Takes a slice of a bill apart, one dimension a column. */
export function ABillDrillPanel({
  rows,
  accounts,
  currency,
  accountId,
  accountType,
  abill,
  baseGroupBy,
  baseGroupKey,
  baseLabel,
  filterDimensions,
  filterTags,
  range = abill.span,
  clientOnly = false,
  renderScope,
}: ABillDrillPanelProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  // Not the columns themselves: with no steps at all a first column can still be shown, which
  // `columnsOf` adds from the source.
  const [steps, setSteps] = useState<DrillStep[]>([]);
  const [metric, setMetric] = useState<Metric>('payment');
  const [dialog, setDialog] = useState<OpenDialog | null>(null);

  // Only a first step over accounts can change the account. Until one is chosen, the questions go
  // to the account from the props.
  const [first] = steps;
  const chosen = first?.dimId === ACCOUNT_DIM && accounts?.find(account => account.accountId === first.value);
  const account = chosen || { accountId, accountType };

  // Without a range both ends are the bill's own timestamp, such as 2024-05 to 2024-05.
  const period = { start: range?.start ?? abill.timestamp, end: range?.end ?? abill.timestamp };
  const filters = { filterDimensions, filterTags };
  const input = { rows, accounts, groupBy: baseGroupBy, groupKey: baseGroupKey, filters };
  const engine = { accountId: clientOnly ? '' : account.accountId, period, rbacAccessId };
  // Comes first because both the source and the tag keys depend on what the loaded rows already
  // hold.
  const loaded = useDrillRows(input);
  const { source, loading, error, retry } = useDrillSource(input, loaded, engine);
  const engineTagKeys = useDrillTagKeys(input, loaded.present, engine);

  const columns = useMemo(() => columnsOf(source, steps), [source, steps]);
  const base = { filters, groupBy: baseGroupBy, groupKey: baseGroupKey };
  const data = useDrillColumns({
    source,
    columns,
    accounts,
    metric,
    accountId: account.accountId,
    accountType: account.accountType,
    range,
    rbacAccessId,
    // Adds the choices of the path to the panel's filters and base group. Under the group "stage"
    // with "service one" chosen, the region query carries both as dimensions.
    requestOf: (path, dimId) =>
      buildReq({ ...base, granularity: abill.granularity, timePeriod: period, currency }, path, dimId),
  });

  // All hooks stand above these returns, as React needs the same ones in every render. Loading and
  // errors take over the panel only while there is no column to show.
  if (!columns.length) {
    if (loading) return <LoadingState variant="inline" label={t('loading')} />;
    if (error) return <StatePanel variant="inline" kind="error" error={error} onRetry={retry} />;
    return <div className="py-2 text-caption text-muted-foreground">{t('drill.noDims')}</div>;
  }

  const dimLabel = (dimId: string) => {
    if (dimId === ACCOUNT_DIM) return t('group.account');
    if (isTagDim(dimId)) return `${t('group.tag')} · ${tagKeyOf(dimId)}`;
    return isVtagGroupBy(dimId) ? `${t('group.vtag')} · ${groupLabel(dimId)}` : groupLabel(dimId);
  };
  const pickLabel = ({ dimId, value }: DrillStep) =>
    (dimId === ACCOUNT_DIM && accounts?.find(each => each.accountId === value)?.accountName) ||
    displayKey(dimId, value ?? '');
  const rootLabel = isVtagGroupBy(baseGroupBy) ? baseLabel : displayKey(baseGroupBy, baseLabel, accountType);
  // Names the scope in which a column stands, so its own choice is left out: the second column is
  // titled by the root and the first choice.
  const titleOf = (at: number) => {
    const picks = columns.slice(0, at).filter(({ value }) => value !== null);
    return [rootLabel, ...picks.map(pickLabel)].join(' · ');
  };

  // A path takes one tag at most, so columns after a tag offer no further keys. Tags found in the
  // source go before those that the engine lists.
  const tagKeysAt = (at: number) => {
    const before = columns.slice(0, at);
    if (before.some(({ dimId }) => isTagDim(dimId))) return [];
    const own = source.catalogue.filter(isTagDim).map(dimId => tagKeyOf(dimId)!);
    return own.length ? own : engineTagKeys;
  };
  // A dimension that is neither a tag nor in the catalogue gets the prompt to select one instead
  // of a name. The menu returns tag keys with its own prefix, so "label:team" becomes the step
  // "tag::team".
  const dimMenu = (at: number, dimId: string) => (
    <DrillDimMenu
      triggerLabel={isTagDim(dimId) || source.catalogue.includes(dimId) ? dimLabel(dimId) : t('drill.selectDim')}
      dimOptions={dimOptions(source, columns.slice(0, at), dimId).map(id => ({ id, label: dimLabel(id) }))}
      labelKeys={tagKeysAt(at)}
      onPickDim={id => setSteps(setDim(columns, at, id.replace(/^label:/, 'tag::')))}
    />
  );
  // The built-in resource table is given the bill but no start or end, so it isn't offered for a
  // range, which includes a bill with a span of its own.
  const scopes: ScopeKind[] = [];
  if (renderScope || (!clientOnly && !range)) scopes.push('resource');
  if (renderScope || !clientOnly) scopes.push('usage');

  const renderDialog = ({ kind, at }: OpenDialog) => {
    const { dimId } = columns[at]!;
    if (kind === 'all') {
      const { rows: loaded, groups } = data[at]!;
      const { accountType: type } = account;
      // True for a period with equal ends, such as one month; false for 2024-04-01 to 2024-05-31.
      const compared = period.start === period.end;
      return <DrillColumnRows {...{ groups, dimId, currency, compared }} rows={loaded} accountType={type} />;
    }
    if (renderScope) {
      return renderScope(kind, { accountId: account.accountId, depth: at, path: pickedSteps(columns) });
    }
    // Narrowed by the choices before this column only. Opened from region after "service one" and
    // "region one", it covers all regions of that service.
    const scope = {
      accountId: account.accountId,
      accountType: account.accountType,
      ...filtersUnder(filters, columns.slice(0, at)),
      groupBy: baseGroupBy,
      groupKey: baseGroupKey,
      abill,
      currency,
    };
    if (kind === 'resource') return <ResourceBillSummaryTable {...scope} />;
    return <GroupUsageTable {...scope} start={range?.start} end={range?.end} />;
  };
  const dialogTitle = ({ kind, at }: OpenDialog) => {
    const subject = {
      all: dimLabel(columns[at]!.dimId),
      resource: t('detail.tabResources'),
      usage: t('detail.tabUsage'),
    };
    return `${titleOf(at)} · ${subject[kind]}`;
  };

  // Returning to a choice keeps it and drops the steps after it; returning to the root also drops
  // a chosen account. A column's key holds its position and dimension, so it stays mounted when a
  // value is chosen and starts afresh when its dimension changes.
  return (
    <div className="min-w-0">
      <DrillPathBar
        root={{ label: rootLabel || '—', onReturn: () => setSteps([]) }}
        picks={columns.flatMap((step, at) =>
          step.value === null ? [] : [{ label: pickLabel(step), onReturn: () => setSteps(columns.slice(0, at + 1)) }],
        )}
        metric={metric}
        onMetricChange={setMetric}
      />
      <div className="mt-1.5 grid grid-cols-[repeat(auto-fill,minmax(min(100%,250px),1fr))] gap-x-3 gap-y-4">
        {columns.map(({ dimId, value }, at) => (
          <DrillColumn
            key={`${at}:${dimId}`}
            data={data[at]!}
            picked={value}
            metric={metric}
            currency={currency}
            dimMenu={dimId === ACCOUNT_DIM ? undefined : dimMenu(at, dimId)}
            scopes={scopes}
            onPick={key => setSteps(pickValue(columns, at, key))}
            onOpenScope={kind => setDialog({ kind, at })}
            onViewAll={() => setDialog({ kind: 'all', at })}
          />
        ))}
      </div>
      {dialog && (
        <Dialog open onOpenChange={open => !open && setDialog(null)}>
          <DialogContent aria-describedby={undefined} className="max-w-[1400px]">
            <DialogHeader>
              <DialogTitle>{dialogTitle(dialog)}</DialogTitle>
            </DialogHeader>
            <DialogBody>{renderDialog(dialog)}</DialogBody>
          </DialogContent>
        </Dialog>
      )}
    </div>
  );
}
