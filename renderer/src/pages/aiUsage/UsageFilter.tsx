import { ListFilter } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DimensionFilter } from '#common/billRecords.ts';
import type { UsageQuery } from '#common/billRequests.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { MultiSelect } from '#page/components/MultiSelect.tsx';
import { Sheet, SheetContent, SheetTitle } from '#page/components/Sheet.tsx';

interface UsageFilterProps {
  accountId: string;
  rbacAccessId: string | undefined;
  /** All of the request but its grouping. */
  request: Omit<UsageQuery, 'groupBy' | 'includes'>;
  prefix: string;
  dimensions: readonly string[];
  value: readonly DimensionFilter[];
  onChange: (filters: DimensionFilter[]) => void;
}

/** Narrows the usage to some values of its dimensions. */
export function UsageFilter(props: UsageFilterProps) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const { length } = props.value;
  return (
    <>
      <Button variant="outline" className={cn(length > 0 && 'text-warning')} onClick={() => setOpen(true)}>
        <ListFilter aria-hidden />
        {length ? `${t('aiUsage.filter')} (${length})` : t('aiUsage.filter')}
      </Button>
      <Sheet open={open} onOpenChange={setOpen}>
        <SheetContent showCloseButton aria-describedby={undefined}>
          <SheetTitle className="px-5 pt-4 pb-3">{t('aiUsage.filterTitle')}</SheetTitle>
          <Fields {...props} onClose={() => setOpen(false)} />
        </SheetContent>
      </Sheet>
    </>
  );
}

function Fields({
  accountId,
  rbacAccessId,
  request,
  prefix,
  dimensions,
  value,
  onChange,
  onClose,
}: UsageFilterProps & { onClose: () => void }) {
  const { t } = useTranslation('bills');
  const [pending, setPending] = useState(value);
  const options = useAsyncData(async () => {
    const lists = await Promise.allSettled(
      dimensions.map(async dimension => {
        const query: UsageQuery = { ...request, groupBy: `${prefix}${dimension}`, includes: { dimensions: [] } };
        const answer = requireQuerySuccess(await BillsService.listUsageV2(accountId, query, rbacAccessId));
        const groups = (answer.data?.usageList ?? []).flatMap(({ byGroup }) => byGroup ?? []);
        return [...new Set(groups.map(({ groupKey }) => groupKey?.key ?? ''))].filter(Boolean).sort();
      }),
    );
    const failed = lists.filter(list => list.status === 'rejected');
    if (failed[0] && failed.length === lists.length) throw failed[0].reason;
    // While some can't be read, the other dimensions can still be chosen from.
    return lists.map(list => (list.status === 'fulfilled' ? list.value : []));
  }, [accountId, rbacAccessId, request, prefix, dimensions]);

  const apply = (filters: readonly DimensionFilter[]) => {
    onChange(filters.filter(({ values }) => values.length > 0));
    onClose();
  };
  const choose = (key: string, values: string[]) =>
    setPending([...pending.filter(filter => filter.key !== key), ...(values.length ? [{ key, values }] : [])]);
  return (
    <>
      <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-5 pb-4">
        {options.loading ? (
          <LoadingState label={t('loading')} />
        ) : options.cause !== null && !options.data ? (
          <QueryErrorState error={options.cause} onRetry={options.refresh} />
        ) : (
          dimensions.map((dimension, index) => (
            <div key={dimension}>
              <div className="mb-1.5 text-caption text-muted-foreground">{groupLabel(dimension)}</div>
              <MultiSelect
                variant="inline"
                ariaLabel={groupLabel(dimension)}
                placeholder={t('aiUsage.filterAny')}
                values={pending.find(({ key }) => key === dimension)?.values ?? []}
                options={(options.data?.[index] ?? []).map(text => ({ value: text, label: text }))}
                onChange={values => choose(dimension, values)}
              />
            </div>
          ))
        )}
      </div>
      <div className="flex justify-end gap-2 border-t border-border px-5 py-3">
        <Button variant="outline" onClick={() => apply([])}>
          {t('aiUsage.filterClear')}
        </Button>
        <Button onClick={() => apply(pending)}>{t('aiUsage.filterApply')}</Button>
      </div>
    </>
  );
}
