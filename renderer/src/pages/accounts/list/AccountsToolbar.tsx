import { Download, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { downloadFeedback } from '#page/components/downloadFeedback.ts';
import { FacetedFilter, type FacetOption } from '#page/components/FacetedFilter.tsx';
import { DataTableFilterMenu } from '#page/components/table/DataTableFilterMenu.tsx';
import { DataTableToolbar } from '#page/components/table/DataTableToolbar.tsx';
import { ToolbarButton } from '#page/components/table/ToolbarButton.tsx';
import type { TableModel } from '#page/components/table/useTableModel.ts';
import { useToast } from '#page/components/useToast.tsx';

interface AccountsToolbarProps {
  table: TableModel<ProvAccount>;
  facets: readonly { id: string; label: string; options: readonly FacetOption[] }[];
  search: string;
  onSearch: (search: string) => void;
  exportable: boolean;
  refreshing: boolean;
  onRefresh: () => Promise<{ error: Error | null }>;
}

export function AccountsToolbar({
  table,
  facets,
  search,
  onSearch,
  exportable,
  refreshing,
  onRefresh,
}: AccountsToolbarProps) {
  const { t } = useTranslation('account');
  const toast = useToast();
  const clearFacets = () => table.setColumnFilters([]);

  const refresh = async () => {
    const { error } = await onRefresh();
    if (error) toast.error(error.message || t('page.refreshFailed'));
    else toast.success(t('page.refreshSuccess'));
  };
  const [exporting, setExporting] = useState(false);
  const exportList = async () => {
    setExporting(true);
    const outcome = await downloadFeedback(AccountService.downloadAccountsAsYaml, t('page.exportFailed'));
    setExporting(false);
    if (outcome?.kind === 'error') toast.error(outcome.text);
    else if (outcome) {
      const name = outcome.path.split(/[/\\]/).at(-1) || t('page.defaultFileName');
      toast.success(t('page.exportSuccess', { name }));
    }
  };

  return (
    <div className="border-b border-rule py-1.5 pr-1.5 pl-3">
      <DataTableToolbar
        table={table}
        enableColumnVisibility={false}
        search={search}
        onSearchChange={onSearch}
        searchPlaceholder={t('page.searchPlaceholder')}
      >
        <div className="mr-1.5 hidden items-center gap-1.5 xl:flex">
          {facets.map(({ id, label, options }) => {
            const column = table.getColumn(id);
            return (
              <FacetedFilter
                key={id}
                className="h-7"
                label={label}
                options={options}
                values={(column?.getFilterValue() as string[] | undefined) ?? []}
                onChange={values => column?.setFilterValue(values.length ? values : undefined)}
              />
            );
          })}
          {table.state.columnFilters.length > 0 && (
            <Button variant="ghost" className="h-7 px-2" onClick={clearFacets}>
              {t('page.filterReset')}
            </Button>
          )}
        </div>
        <div className="xl:hidden">
          <DataTableFilterMenu columns={table.getAllLeafColumns()} onReset={clearFacets} />
        </div>
        <ToolbarButton
          icon={<RefreshCw aria-hidden className={cn(refreshing && 'motion-safe:animate-spin')} />}
          label={t('common:action.refresh')}
          disabled={refreshing}
          onClick={() => void refresh()}
        />
        <ToolbarButton
          icon={<Download aria-hidden />}
          label={t('common:action.export')}
          disabled={!exportable || exporting}
          className="max-sm:hidden"
          onClick={() => void exportList()}
        />
      </DataTableToolbar>
    </div>
  );
}
