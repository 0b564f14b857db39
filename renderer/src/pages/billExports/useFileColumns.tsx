import { FileText } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillExportFile } from '#page/api/BillExportService.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { DownloadFileButton, type DownloadFileButtonProps } from './DownloadFileButton.tsx';
import { fileName } from './fileName.ts';
import { formatBytes } from './formatBytes.ts';

const column = tableColumns<BillExportFile>();

/** `compact`: only what tells files apart. */
export function useFileColumns(compact: boolean, onFeedback: DownloadFileButtonProps['onFeedback']) {
  const { t } = useTranslation('bills');
  return useMemo(
    (): TableColumnDef<BillExportFile>[] => [
      column.accessor(file => `${fileName(file)} ${file.key}`, {
        id: 'file',
        header: t('billExport.file'),
        enableHiding: false,
        // What tells the files apart comes before what lies at the right.
        meta: { cellClassName: compact ? '' : 'min-w-64' },
        cell: ({ row: { original } }) => (
          <span className="flex min-w-0 items-center gap-2.5">
            <FileText aria-hidden className="size-4 shrink-0 text-muted-foreground" />
            <span className="min-w-0">
              {/* Right to left, so that a long name is cut at its beginning: the month stands at its end. */}
              <span dir="rtl" className="block truncate text-left leading-[18px]" title={original.key}>
                <bdi dir="ltr">{fileName(original)}</bdi>
              </span>
              {!compact && (
                <span
                  dir="rtl"
                  className="block truncate text-left font-mono text-[11px] leading-4 text-muted-foreground"
                >
                  <bdi dir="ltr">{original.key}</bdi>
                </span>
              )}
            </span>
          </span>
        ),
      }),
      column.accessor(({ storageClass }) => storageClass || '—', {
        id: 'storageClass',
        header: t('billExport.storageClass'),
        size: 150,
        meta: { filterVariant: 'multiSelect', cellClassName: 'text-muted-foreground' },
      }),
      column.accessor(({ size }) => Number(size) || 0, {
        id: 'size',
        header: t('billExport.size'),
        size: 110,
        meta: { align: 'right' },
        cell: ({ row }) => formatBytes(row.original.size),
      }),
      column.accessor(({ lastModified }) => lastModified ?? '', {
        id: 'modified',
        header: t('billExport.modified'),
        size: 190,
        sortFn: 'text',
        meta: { cellClassName: 'tnum' },
        cell: ({ getValue }) => getValue() || '—',
      }),
      column.accessor(({ eTag }) => eTag ?? '', {
        id: 'etag',
        header: 'ETag',
        size: 170,
        enableSorting: false,
        cell: ({ getValue }) => (
          <span className="block truncate font-mono text-caption" title={getValue()}>
            {getValue() || '—'}
          </span>
        ),
      }),
      column.display({
        id: 'actions',
        size: 120,
        enableHiding: false,
        meta: { align: 'right', ...PINNED_LAST },
        cell: ({ row }) => <DownloadFileButton file={row.original} iconOnly={compact} onFeedback={onFeedback} />,
      }),
    ],
    [t, compact, onFeedback],
  );
}
