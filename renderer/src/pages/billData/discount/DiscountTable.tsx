import type { TFunction } from 'i18next';
import { Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { percentText } from '#common/percentText.ts';
import { type Discount, DiscountService } from '#page/api/DiscountService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { EditDeleteMenu } from '#page/components/EditDeleteMenu.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { DeleteDiscountModal } from './DeleteDiscountModal.tsx';
import { DiscountFormModal } from './DiscountFormModal.tsx';
import { DiscountSwitch } from './DiscountSwitch.tsx';

const column = tableColumns<Discount>();
const NO_RULES: Discount[] = [];
const PAGE_SIZES = [10, 20, 30, 50];

const WIDE: Record<string, boolean> = {};
const COMPACT: Record<string, boolean> = { start: false, end: false };

type OpenDialog = { kind: 'edit' | 'delete'; discount: Discount } | { kind: 'add' };

/** An account's discount rules. */
export function DiscountTable({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(700);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const read = useAsyncData(() => DiscountService.listDiscount(account.id), [account.id], {
    name: qk.discount.list(),
    enabled: account.id !== '',
  });
  const rules = read.data?.data?.discountList ?? NO_RULES;

  const columns = useDiscountColumns(setDialog);
  const [columnVisibility, setColumnVisibility] = useKeyedState(compact, compact ? COMPACT : WIDE);
  const table = useTableModel({
    data: rules,
    columns,
    getRowId: ({ id }) => id,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 } },
    globalFilterFn: useMemo(() => searchFilterFn<Discount>(rule => discountTexts(t, rule).join('\n')), [t]),
    // The search reads the whole rule, so one column is enough to ask.
    getColumnCanGlobalFilter: ({ id }) => id === 'type',
    state: { columnVisibility },
    onColumnVisibilityChange: change =>
      setColumnVisibility(typeof change === 'function' ? change(columnVisibility) : change),
    // Turning a switch must not lead back to the first page.
    autoResetPageIndex: false,
  });
  const close = () => setDialog(null);
  const add = t('management.addDiscount');
  return (
    <div ref={ref} className="min-w-0 rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        enableSorting
        loading={read.loading}
        error={read.cause}
        emptyMessage={t('management.noDiscounts')}
        searchPlaceholder={t('management.searchDiscounts')}
        onRefresh={read.refresh}
        refreshing={read.refreshing}
        refreshSuccessMessage={t('management.refreshSuccess')}
        toolbarExtra={
          <Button
            size="sm"
            aria-label={add}
            title={compact ? add : undefined}
            onClick={() => setDialog({ kind: 'add' })}
          >
            <Plus aria-hidden />
            {!compact && add}
          </Button>
        }
        footer={<DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />}
      />
      {dialog?.kind === 'add' && <DiscountFormModal account={account} onClose={close} />}
      {dialog?.kind === 'edit' && <DiscountFormModal account={account} discount={dialog.discount} onClose={close} />}
      {dialog?.kind === 'delete' && <DeleteDiscountModal discount={dialog.discount} onClose={close} />}
    </div>
  );
}

function useDiscountColumns(onOpen: (dialog: OpenDialog) => void): TableColumnDef<Discount>[] {
  const { t } = useTranslation('bills');
  return useMemo(
    () => [
      column.accessor('enabled', {
        header: t('management.discountEnabled'),
        enableSorting: false,
        enableHiding: false,
        size: 90,
        cell: ({ row }) => <DiscountSwitch discount={row.original} />,
      }),
      column.accessor('type', {
        header: t('management.discountType'),
        cell: ({ row }) => {
          const [name, description] = discountTexts(t, row.original);
          return <TwoLines first={name} second={description} />;
        },
      }),
      column.accessor(({ detail }) => detail.discount, {
        id: 'value',
        header: t('management.discountValue'),
        size: 130,
        meta: { align: 'right' },
        cell: ({ getValue }) => percentText(getValue() * 100),
      }),
      column.accessor(({ duration }) => duration.start, {
        id: 'start',
        header: t('management.startTime'),
        size: 130,
        meta: { align: 'right' },
        cell: ({ getValue }) => getValue() || <NoValue />,
      }),
      column.accessor(({ duration }) => duration.end, {
        id: 'end',
        header: t('management.endTime'),
        size: 130,
        meta: { align: 'right' },
        cell: ({ getValue }) => getValue() || <NoValue />,
      }),
      column.display({
        id: 'actions',
        header: '',
        enableHiding: false,
        size: 60,
        meta: { align: 'right' },
        cell: ({ row: { original: discount } }) => (
          <EditDeleteMenu
            editLabel={t('management.editDiscount')}
            deleteLabel={t('management.deleteDiscount')}
            onEdit={() => onOpen({ kind: 'edit', discount })}
            onDelete={() => onOpen({ kind: 'delete', discount })}
          />
        ),
      }),
    ],
    [t, onOpen],
  );
}

/** What tells of a rule. New kinds have no texts of ours yet: the engine's own stand in. */
const discountTexts = (t: TFunction<'bills'>, { type, desc = '', detail, duration }: Discount) => [
  t(`discount.${type}`, { defaultValue: type }),
  t(`discount.${type}Desc`, { defaultValue: desc }),
  percentText(detail.discount * 100),
  duration.start,
  duration.end,
  type,
];
