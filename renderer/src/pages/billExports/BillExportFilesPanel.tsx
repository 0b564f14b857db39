import { type ColumnFiltersState, functionalUpdate, type SortingState } from '@tanstack/react-table';
import { Folder } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillExportConfig, BillExportFile } from '#page/api/BillExportService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { DownloadFeedback } from '#page/components/downloadFeedback.ts';
import { DownloadFeedbackLine } from '#page/components/DownloadFeedbackLine.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { fileName } from './fileName.ts';
import { loadAllExportFiles } from './loadAllExportFiles.ts';
import { useFileColumns } from './useFileColumns.tsx';

interface BillExportFilesPanelProps {
  accountId: string;
  /** The selected configuration. */
  item: BillExportConfig | undefined;
}

const NO_FILES: BillExportFile[] = [];
const searchFiles = searchFilterFn<BillExportFile>(file =>
  [fileName(file), file.key, file.storageClass, file.size, file.lastModified, file.eTag].join('\n'),
);
const HIDDEN_WHEN_COMPACT = { storageClass: false, modified: false, etag: false };

/** What the engine has written into a bucket for an account. */
export function BillExportFilesPanel({ accountId, item }: BillExportFilesPanelProps) {
  const { t } = useTranslation('bills');
  if (item) return <FilesTable accountId={accountId} exportId={item.id} />;
  return (
    <div className="flex min-h-[200px] flex-col items-center justify-center rounded-card border border-border bg-card px-6 py-8 text-center">
      <Folder aria-hidden className="mb-3 size-6 text-muted-foreground" />
      <p className="text-title font-semibold">{t('billExport.selectConfig')}</p>
      <p className="mt-1 text-muted-foreground">{t('billExport.selectConfigHint')}</p>
    </div>
  );
}

function FilesTable({ accountId, exportId }: { accountId: string; exportId: string }) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(720);
  const read = useAsyncData(() => loadAllExportFiles(exportId, accountId), [exportId, accountId], {
    name: qk.billExport.files(),
  });
  // Another bucket is looked at afresh; what was searched for stays.
  const [feedback, setFeedback] = useKeyedState<DownloadFeedback | null>(exportId, null);
  const [sorting, setSorting] = useKeyedState<SortingState>(exportId, []);
  const [columnFilters, setColumnFilters] = useKeyedState<ColumnFiltersState>(exportId, []);
  const [search, setSearch] = useState('');
  const [pageSize, setPageSize] = useState(10);
  const [pageIndex, setPageIndex] = useKeyedState(JSON.stringify([exportId, sorting, columnFilters, search]), 0);
  const [columnVisibility, setColumnVisibility] = useKeyedState<Record<string, boolean>>(
    compact,
    compact ? HIDDEN_WHEN_COMPACT : {},
  );
  const pagination = { pageIndex, pageSize };

  const table = useTableModel({
    data: read.data ?? NO_FILES,
    columns: useFileColumns(compact, setFeedback),
    getRowId: ({ key }) => key,
    globalFilterFn: searchFiles,
    // The search reads the whole file, so one column is enough to ask.
    getColumnCanGlobalFilter: ({ id }) => id === 'file',
    autoResetPageIndex: false,
    state: { sorting, columnFilters, globalFilter: search, pagination, columnVisibility },
    onSortingChange: change => setSorting(functionalUpdate(change, sorting)),
    onColumnFiltersChange: change => setColumnFilters(functionalUpdate(change, columnFilters)),
    onGlobalFilterChange: change => setSearch(String(functionalUpdate(change, search) ?? '')),
    onPaginationChange: change => {
      const next = functionalUpdate(change, pagination);
      setPageIndex(next.pageIndex);
      setPageSize(next.pageSize);
    },
    onColumnVisibilityChange: change => setColumnVisibility(functionalUpdate(change, columnVisibility)),
  });
  return (
    <section ref={ref} className="rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        enableFilters
        enableSorting
        searchPlaceholder={t('billExport.searchFiles')}
        onRefresh={read.refresh}
        refreshing={read.refreshing}
        refreshSuccessMessage={t('billExport.refreshSuccess')}
        refreshErrorMessage={t('billExport.refreshFailed')}
        loading={read.loading}
        error={read.cause}
        emptyMessage={t('billExport.noFiles')}
        getRowClassName={() => (compact ? 'h-10' : 'h-13')}
        footer={<DataTablePagination table={table} />}
      />
      {feedback && (
        <div className="border-t border-rule px-4 py-2">
          <DownloadFeedbackLine
            feedback={feedback}
            saved={t('billExport.downloaded')}
            reveal={t('billExport.reveal')}
          />
        </div>
      )}
    </section>
  );
}
